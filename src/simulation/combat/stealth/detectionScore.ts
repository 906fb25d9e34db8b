// How quickly an observer notices a target that it can see.
import { isFiniteNumber } from '#core/checks.ts';
import { clamp, lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { callMode } from '../../callMode.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { feetOf } from '../../inventory/feet.ts';
import { camouflage } from './concealment.ts';
import type { EffectiveStealth } from './stealthSettings.ts';
import type { DetectionFactors, StealthWorld } from './stealthWorld.ts';

/** The surroundings that affect a score. */
interface DetectionContext {
  readonly world: StealthWorld;
  readonly settings: EffectiveStealth;
  heat(point: V): number;
  concealmentAt(point: V): number;
}

const DEFAULT_SIGHT_METRES = 115;

const observerEye = new V();
const point = new V();

export const eyeDistance = (observer: CharacterState, target: CharacterState): number =>
  observer.eyeWorld(observerEye).distanceTo(target.eyeWorld(point));

/** The spotting rate: 1 for a walking target nearby in daylight. Hiding doesn't help one that is already `spotted`. */
export function detectionScore(
  context: DetectionContext,
  observer: CharacterState,
  target: CharacterState,
  spotted: boolean,
  sight = DEFAULT_SIGHT_METRES,
): number {
  const { world, settings } = context;
  const { mode } = world;
  const distance = eyeDistance(observer, target);
  const { near, far } = settings.distance;
  const parts: DetectionFactors = {
    distance: lerp(1, far, clamp((distance - near) / Math.max(1, sight - near), 0, 1)),
    darkness: mode?.dayNight ? 1 - settings.darkness * clamp(world.daylight.lampLevel, 0, 1) : 1,
    stance: spotted ? 1 : (settings.stance[target.stance] ?? 1),
    movement: movementFactor(settings, target, spotted),
    camo: spotted ? 1 : camouflage(target),
    concealment: spotted ? 1 : context.concealmentAt(target.eyeWorld(point)),
    shooting: shootingFactor(settings, target, world.time),
  };
  const heat = context.heat(feetOf(target, point));
  const boost = 1 + settings.heat.boost * Math.min(1, heat / settings.heat.threshold);
  const score = Object.values(parts).reduce((product, factor) => product * factor, boost);
  if (!mode?.modifyDetection) return score;

  const details = { parts, heat, distance, spotted };
  const modified = callMode(world, 'modifyDetection', observer, target, score, details);
  return isFiniteNumber(modified) ? Math.max(0, modified) : score;
}

function movementFactor({ movement }: EffectiveStealth, target: CharacterState, spotted: boolean): number {
  if (spotted) return target.sprinting ? Math.max(1, movement.sprint) : 1;
  if (target.sprinting) return movement.sprint;
  return target.moving ? movement.walk : movement.still;
}

function shootingFactor({ shooting }: EffectiveStealth, target: CharacterState, now: number): number {
  if (now - target.lastShotAt >= shooting.seconds) return 1;
  return target.lastShotLoud ? shooting.loud : shooting.suppressed;
}
