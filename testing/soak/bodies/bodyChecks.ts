// What is wrong with the way a body moves.
import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { type Check, lastSeconds } from './check.ts';
import type { Frame } from './frame.ts';
import { solidBetween } from './obstacles.ts';

/** Metres above the feet of the lowest probe, since bodies step and jump over what is lower, and between probes. */
const LOWEST_PROBE = CHARACTER.stepUp;
const PROBE_SPACING = 0.3;
const SWIMMER_PROBE = 0.1;
/** m/s. */
const TOP_SPEED = CHARACTER.walkSpeed * CHARACTER.sprintMultiplier;
/** Metres beyond what the fastest sprint covers that a body may move in a step. */
const MAX_LEAP = 0.15;
/** Metres by which landing may lift the feet. */
const MAX_LIFT = 0.3;
/** Metres of the legs that may be inside something, and for how many seconds more may be. */
const MAX_SUNK = 0.25;
const SUNK_SECONDS = 0.1;
/** Metres below the top of the head from which they are measured. */
const BELOW_TOP = 0.15;

const from = new V();
const to = new V();

const isOnFoot = ({ state }: Frame): boolean => state === 'ground' || state === 'air' || state === 'swim';

/** The last two frames, if the body was on foot in both. */
function lastStep(frames: readonly Frame[]): readonly [Frame, Frame] | undefined {
  const [before, now] = [frames.at(-2), frames.at(-1)];
  return before && now && isOnFoot(before) && isOnFoot(now) ? [before, now] : undefined;
}

const flatDistance = (a: V, b: V): number => Math.hypot(a.x - b.x, a.z - b.z);

/** Metres above the feet at which a body may not pass through anything. A swimmer's are at the surface. */
function probeHeights({ state }: Frame, height: number): number[] {
  if (state === 'swim') return [SWIMMER_PROBE];
  const count = Math.ceil((height - LOWEST_PROBE) / PROBE_SPACING);
  return Array.from({ length: count }, (_, n) => LOWEST_PROBE + n * PROBE_SPACING);
}

function isBlocked(world: World, before: Frame, now: Frame): boolean {
  const feet = Math.max(before.pos.y, now.pos.y);
  return probeHeights(now, Math.min(before.height, now.height)).some((up) => {
    from.copy(before.pos).setY(feet + up);
    // Already inside, if it is at 0.
    return (solidBetween(world, from, to.copy(now.pos).setY(feet + up)) ?? 0) > 0;
  });
}

/** Metres of the body, from the feet up, that are inside something. */
function sunkDepth(world: World, { pos, height, state }: Frame): number {
  if (state !== 'ground' && state !== 'air') return 0;
  const top = height - BELOW_TOP;
  const t = solidBetween(world, from.copy(pos).setY(pos.y + top), pos);
  // At 0, only the head is inside something.
  return t ? top - t : 0;
}

export const BODY_CHECKS: readonly Check[] = [
  {
    kind: 'passes into something solid',
    unit: 'm',
    measure(frames, world) {
      const step = lastStep(frames);
      return step && isBlocked(world, ...step) ? flatDistance(step[0].pos, step[1].pos) : 0;
    },
  },
  {
    kind: 'is thrown sideways',
    unit: 'm',
    measure(frames) {
      const [before, now] = lastStep(frames) ?? [];
      const leap = before && now ? flatDistance(before.pos, now.pos) - TOP_SPEED * now.dt : 0;
      return leap > MAX_LEAP ? leap : 0;
    },
  },
  {
    kind: 'is lifted on landing',
    unit: 'm',
    measure(frames) {
      const [before, now] = lastStep(frames) ?? [];
      const lift = before?.state === 'air' && now?.state === 'ground' ? now.pos.y - before.pos.y : 0;
      return lift > MAX_LIFT ? lift : 0;
    },
  },
  {
    kind: 'stands inside something',
    unit: 'm',
    measure(frames, world) {
      const recent = lastSeconds(frames, SUNK_SECONDS);
      const [first, last] = [recent[0], recent.at(-1)];
      const depth = first && last ? Math.min(sunkDepth(world, first), sunkDepth(world, last)) : 0;
      return depth > MAX_SUNK ? depth : 0;
    },
  },
];
