// Where a shot leaves the gun and in which direction: shots converge from the muzzle on the point that the eye aims at.
import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { lookQuaternion } from '../../characters/pose/eyes.ts';
import type { Attacker, BulletHit } from '../combatWorld.ts';
import { type Emitter, isGun } from './emitters.ts';
import { type GunPose, gripRotation, gunPose, newGunPose } from './gunPose.ts';

export interface WeaponTrace {
  readonly muzzle: V;
  /** A unit vector. */
  readonly direction: V;
  /** Whether something lies between the eye and the muzzle. */
  readonly blocked: boolean;
  /** The blocker, or else the impact if it was asked for. */
  readonly hit: BulletHit | undefined;
}

/** Metres that a blocked muzzle stays in front of its blocker. */
const CLEARANCE = 0.01;
const MIN_LENGTH_SQUARED = 1e-8;
const BARREL = new V(0, 0, -1);

const eye = new V();
const axis = new V();
const frame = new Quaternion();
const turn = new Quaternion();
const tracedPose = newGunPose();

/** The gun's world pose, with the emitter's muzzle. */
export function emissionPose(character: CharacterState, emitter: Emitter, out = newGunPose()): GunPose {
  const pose = gunPose(character, undefined, out);
  if (emitter.position) {
    const { muzzle, scale, quaternion, position } = pose;
    muzzle
      .set(...emitter.position)
      .multiplyScalar(scale)
      .applyQuaternion(quaternion)
      .add(position);
  }
  return pose;
}

/** The unit direction from the muzzle to the target, deflected by the emitter's angle as seen from the view. */
export function emissionDirection(
  pose: GunPose,
  emitter: Emitter,
  aim: V,
  target: V,
  character?: CharacterState,
): V {
  const direction = new V().subVectors(target, pose.muzzle);
  if (direction.dot(aim) <= 0 || direction.lengthSq() < MIN_LENGTH_SQUARED) direction.copy(aim);
  axis.set(...emitter.direction);
  if (character) {
    const aimT = character.firingView === 'first' ? character.aimT : 0;
    axis.applyQuaternion(gripRotation(character.item.def, aimT, turn));
    lookQuaternion(character, frame);
  } else {
    frame.copy(pose.quaternion);
  }
  turn.setFromUnitVectors(BARREL, axis).premultiply(frame).multiply(frame.invert());
  return direction.applyQuaternion(turn).normalize();
}

const rangeOf = ({ item }: CharacterState): number => (isGun(item) ? item.def.range : 0);

/** Where the aim meets the first thing within the held gun's range. */
export function aimedPoint(shooter: Attacker, aim: V, from = shooter.eyeWorld(eye)): V {
  const { distance } = shooter.world.hitscan(from, aim, rangeOf(shooter), shooter);
  return from.clone().addScaledVector(aim, distance);
}

/** Traces one emitter of the held gun. A muzzle that is pushed through a wall fires from the near side of it. */
export function traceWeapon(
  shooter: Attacker,
  aim: V,
  target: V | undefined,
  emitter: Emitter,
  { impact = true } = {},
): WeaponTrace {
  const { world } = shooter;
  const point = target ?? aimedPoint(shooter, aim);
  const pose = emissionPose(shooter, emitter, tracedPose);
  const reach = axis.subVectors(pose.muzzle, shooter.eyeWorld(eye)).length();
  const clearance = reach > 0 ? world.hitscan(eye, axis.divideScalar(reach), reach, shooter) : undefined;
  const blocked = clearance !== undefined && clearance.distance < reach - CLEARANCE;
  if (blocked) pose.muzzle.copy(eye).addScaledVector(axis, clearance.distance - CLEARANCE);
  const muzzle = pose.muzzle.clone();
  const direction = emissionDirection(pose, emitter, aim, point, shooter);
  if (blocked) return { muzzle, direction, blocked, hit: clearance };
  const hit = impact ? world.hitscan(muzzle, direction, rangeOf(shooter), shooter) : undefined;
  return { muzzle, direction, blocked, hit };
}
