/*
 * Gives a figure its place inside a tipped group so that it ends up standing at the character's
 * own position and yaw, leaning only with the slope. The wanted transform is built in the space of
 * the group's parent and multiplied by the inverse of the group's. Without a tilt to cancel, the
 * figure is reset.
 */
import { Euler, Matrix4, type Object3D, Quaternion, Vector3 } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { slopeUnder } from '#simulation/characters/pose/stances.ts';

const upright = new Matrix4();
const tipped = new Matrix4();
const rotation = new Quaternion();
const size = new Vector3();
const angles = new Euler(0, 0, 0, 'YXZ');

/** While `liesDownItself`, cancels the tilt that a lying character's group has, except for that of the ground. */
export function keepUpright(
  figure: Object3D,
  group: Object3D,
  character: CharacterState,
  liesDownItself: boolean,
): void {
  if (!liesDownItself || group.rotation.x === 0) {
    figure.position.set(0, 0, 0);
    figure.quaternion.identity();
    return;
  }
  // The slope counts by the share of lying down, so half prone on a 0.2 rad slope leans 0.1 rad.
  const uphill = Math.atan(slopeUnder(character)) * character.prone;
  rotation.setFromEuler(angles.set(-uphill, character.yaw + Math.PI, 0));
  upright.compose(character.aboard ? character.local : character.pos, rotation, size.setScalar(1));
  // The inverse below reads the matrix, which may lag behind position and rotation.
  group.updateMatrix();
  upright.premultiply(tipped.copy(group.matrix).invert());
  upright.decompose(figure.position, figure.quaternion, size);
}
