// One short run, which its seed determines.
import { mulberry32 } from '#core/random.ts';
import { PerspectiveCamera } from '#scene/three.ts';
import { type Arena, keepNear, resetArena } from './arena.ts';
import { isLifted, leaps, passesThrough, shakes } from './bodyChecks.ts';
import type { Check, Fault } from './fault.ts';
import { type Frame, frameOf } from './frame.ts';
import { randomPlace } from './places.ts';
import { randomScript } from './script.ts';
import { ScriptedPlayer } from './scriptedPlayer.ts';

const FRAME_RATES = [30, 60, 144];
const VIEWS = ['first', 'third'];
const CHECKS: readonly Check[] = [passesThrough, leaps, isLifted, shakes];

export interface Finding extends Fault {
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

  const camera = new PerspectiveCamera(72, 16 / 9);
  const frames: Frame[] = [];
  const findings = new Map<string, Finding>();
  for (const segment of script) {
    player.segment = segment;
    for (let t = 0; t < segment.seconds; t += dt) {
      world.simulate(dt);
      const { id } = world.view.apply(character, camera, dt);
      frames.push(frameOf(character, camera, id, segment, dt));
      for (const check of CHECKS) {
        const fault = check(frames, world);
        if (!fault || (findings.get(fault.kind)?.size ?? 0) >= fault.size) continue;
        const { pos, state } = frames.at(-2) ?? frames[0] ?? character;
        findings.set(fault.kind, { ...fault, seed, frame: frames.length - 1, at: pos.toArray(), state });
      }
    }
  }
  return { frames, findings: [...findings.values()] };
}
