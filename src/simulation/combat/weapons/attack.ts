// Using the held item: a gun fires, a melee weapon swings, a throwable is thrown.
import { clamp, flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { cameraAimPolicy } from '#simulation/playerInput/cameraAimPolicy.ts';
import type { CharacterState, MovementState } from '../../characters/characterState.ts';
import { feetOf } from '../../inventory/feet.ts';
import type { Attacker } from '../combatWorld.ts';
import { isGun, isLoaded, projectileOf } from './emitters.ts';
import { fireGun } from './fire.ts';
import { startSwing } from './melee.ts';
import { startReload } from './reload.ts';
import { throwAhead, throwAt } from './throwing.ts';
import { aimedPoint } from './traceWeapon.ts';

const ATTACKING_STATES: ReadonlySet<MovementState> = new Set(['ground', 'deck', 'swim', 'air']);
/** Seconds. A rounding residue in the cooldown must not delay a shot by a whole step. */
export const COOLDOWN_EPSILON = 1e-9;
/** Metres beyond a melee weapon's range within which a point is worth a swing. */
const MELEE_MARGIN = 0.4;
/** Metres: the largest offset of the rendered eye, and its gap to a ceiling or floor. */
const EYE_OFFSET = { max: 0.7, gap: 0.05 };

/** Whether the held item can be used now. Interrupts a round-by-round reload once a round is loaded. */
export function canAttack(character: CharacterState): boolean {
  const { item } = character;
  if (character.reloading && isGun(item) && item.def.reloadPerRound && isLoaded(item)) character.reloadT = 0;
  const { cooldown, reloading, swing, proneMoving, state } = character;
  return cooldown <= COOLDOWN_EPSILON && !reloading && !swing && !proneMoving && ATTACKING_STATES.has(state);
}

/** Uses the held item along the look direction. An empty gun reloads instead. Returns whether anything happened. */
export function attack(character: Attacker): boolean {
  if (!canAttack(character)) return false;
  const { item } = character;
  if (item.def.kind === 'throwable') return throwAhead(character, item.def);
  if (!isGun(item)) return startSwing(character);
  if (!isLoaded(item)) return startReload(character);
  const aim = character.lookDir(new V());
  return fireGun(character, aim, crosshairTarget(character, aim));
}

/** Uses the held item on a world point. `flightTime` is the duration of a throw, in seconds. */
export function attackAt(character: Attacker, point: V, flightTime?: number): boolean {
  if (!Number.isFinite(point.x + point.y + point.z) || !canAttack(character)) return false;
  const { item } = character;
  const { def } = item;
  if (def.kind === 'throwable') return throwAt(character, def, point, flightTime);
  if (def.kind === 'melee') {
    return (
      flatDistance(feetOf(character, new V()), point) < def.range + MELEE_MARGIN && startSwing(character)
    );
  }
  if (!isLoaded(item)) return startReload(character);
  const aim = character.eyeWorld(new V()).negate().add(point);
  if (aim.lengthSq() === 0) character.lookDir(aim);
  return fireGun(character, aim.normalize(), point);
}

/**
 * Where a point that a remote player aims at is relative to their boat, which they see late. `World.hitscan` moves the
 * shot back along with the boat.
 */
function movedWithBoat(character: Attacker, point: V): V {
  const { world, boat, item } = character;
  const seen = boat && isGun(item) && !projectileOf(item.def) && world.seenBy?.(character)?.hull(boat);
  return seen ? seen.toPresent(point, new V()) : point;
}

/** The point under the crosshair, when the camera is not at the simulated eye. */
function crosshairTarget(character: Attacker, aim: V): V | undefined {
  const { world, firingView, cameraAimPoint, cameraEyeOffset = 0 } = character;
  const policy = cameraAimPolicy(world, firingView);
  if (policy === 'screen') return cameraAimPoint && movedWithBoat(character, cameraAimPoint);
  if (policy !== 'forward' || !Number.isFinite(cameraEyeOffset) || cameraEyeOffset === 0) return undefined;

  // The offset may come from the network, so it must not lift the eye through a ceiling.
  const offset = clamp(cameraEyeOffset, -EYE_OFFSET.max, EYE_OFFSET.max);
  const eye = character.eyeWorld(new V());
  const vertical = new V(0, Math.sign(offset), 0);
  const obstacle = world.rayStatic(eye, vertical, Math.abs(offset) + EYE_OFFSET.gap);
  eye.addScaledVector(vertical, obstacle ? Math.max(0, obstacle.t - EYE_OFFSET.gap) : Math.abs(offset));
  return aimedPoint(character, aim, eye);
}
