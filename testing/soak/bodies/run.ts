// One short run, which its seed determines.
import { mulberry32 } from '#core/random.ts';
import { type Arena, keepNear, resetArena } from './arena.ts';
import { BODY_CHECKS } from './bodyChecks.ts';
import { CAMERA_CHECKS, newCamera } from './cameraChecks.ts';
import type { Check } from './check.ts';
import { type Frame, frameOf } from './frame.ts';
import { randomPlace } from './places.ts';
import { randomScript } from './script.ts';
import { ScriptedPlayer } from './scriptedPlayer.ts';
import { SHAKING_CHECKS } from './shaking.ts';

const FRAME_RATES = [30, 60, 144];
const VIEWS = ['first', 'third'];
const CHECKS: readonly Check[] = [...BODY_CHECKS, ...SHAKING_CHECKS, ...CAMERA_CHECKS];

export interface Finding extends Pick<Check, 'kind' | 'unit'> {
  /** How bad it is, in the unit. */
  readonly size: number;
  readonly seed: number;
  /** The index of the frame. */
  readonly frame: number;
  /** The feet one step earlier. */
  readonly at: readonly number[];
  readonly state: string;
}

export interface Run {
  readonly frames: readonly Frame[];
  /** The worst of each kind. */
  readonly findings: readonly Finding[];
}

export function runSeed(arena: Arena, seed: number): Run {
  const random = mulberry32(seed);
  const pick = <Value>(values: readonly Value[]): Value =>
    values[Math.floor(random() * values.length)] as Value;
  const character = resetArena(arena, seed);
  const { world } = arena;
  const dt = 1 / pick(FRAME_RATES);
  world.view.id = pick(VIEWS);
  const place = randomPlace(world.map, random);
  const script = randomScript(random);
  keepNear(arena, place.feet);
  character.placeOnGround(place.feet);
  character.yaw = place.yaw ?? random() * 2 * Math.PI;
  const player = new ScriptedPlayer(character, world.view);
  world.setPlayer(character, player);

  const camera = newCamera();
  const frames: Frame[] = [];
  const findings = new Map<string, Finding>();
  for (const segment of script) {
    if (segment.dies) character.die();
    player.segment = segment;
    for (let t = 0; t < segment.seconds; t += dt) {
      world.simulate(dt);
      const { id } = world.view.apply(character, camera, dt);
      frames.push(frameOf(character, camera, id, segment, dt));
      for (const { kind, unit, measure } of CHECKS) {
        const size = measure(frames, world);
        if (size <= (findings.get(kind)?.size ?? 0)) continue;
        const { pos, state } = frames.at(-2) ?? character;
        findings.set(kind, { kind, unit, size, seed, frame: frames.length - 1, at: pos.toArray(), state });
      }
    }
  }
  return { frames, findings: [...findings.values()] };
}
