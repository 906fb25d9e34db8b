// Whether a body that is pressed against something can still get away.
import { lastSeconds } from './check.ts';
import type { Frame } from './frame.ts';
import { JUMP, type Segment, WALK_KEYS } from './script.ts';

/** A body that moves less than this many metres in this many seconds, though a key is held, may be stuck. */
const STILL_METRES = 0.1;
const STILL_SECONDS = 0.4;
/** Metres that a body must get away to be free. */
const FREE_METRES = 1;
/** Metres from its start: a smaller way there may have begun in a place that nobody reaches. */
const CAME_FROM = 1.5;
/** For each direction, so that all of them take ten. */
export const SECONDS = 1.25;

const DIRECTIONS = [
  ['KeyW'],
  ['KeyW', 'KeyD'],
  ['KeyD'],
  ['KeyD', 'KeyS'],
  ['KeyS'],
  ['KeyS', 'KeyA'],
  ['KeyA'],
  ['KeyA', 'KeyW'],
];

/** Every direction, first with jumps and then crouched. */
export const WAYS_OUT: readonly Segment[] = [JUMP, 'ControlLeft'].flatMap((key) =>
  DIRECTIONS.map((direction): Segment => ({ seconds: SECONDS, keys: [...direction, key], mouse: [0, 0] })),
);

export function looksStuck(frames: readonly Frame[]): boolean {
  const recent = lastSeconds(frames, STILL_SECONDS);
  const [start, first, now] = [frames[0], recent[0], recent.at(-1)];
  if (!start || !first || !now || now.state !== 'ground') return false;
  return (
    now.segment.keys.some((key) => WALK_KEYS.includes(key)) &&
    now.pos.distanceTo(first.pos) < STILL_METRES &&
    now.pos.distanceTo(start.pos) > CAME_FROM
  );
}

/** Whether the body has not got away from where it was in the frame with that index. */
export function isStuck(frames: readonly Frame[], index: number): boolean {
  const start = frames[index];
  return !!start && frames.slice(index).every(({ pos }) => pos.distanceTo(start.pos) < FREE_METRES);
}
