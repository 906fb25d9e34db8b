import { Matrix4, type Object3D, Quaternion, Vector3 } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';

const upright = new Matrix4();
const tipped = new Matrix4();
const rotation = new Quaternion();
const size = new Vector3();
const UP = new Vector3(0, 1, 0);

/** While `liesDownItself`, cancels the tilt that a lying character's group has. */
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
  rotation.setFromAxisAngle(UP, character.yaw + Math.PI);
  upright.compose(character.aboard ? character.local : character.pos, rotation, size.setScalar(1));
  group.updateMatrix();
  upright.premultiply(tipped.copy(group.matrix).invert());
  upright.decompose(figure.position, figure.quaternion, size);
}
