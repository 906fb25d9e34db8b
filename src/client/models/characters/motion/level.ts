import { Matrix4, type Object3D, Quaternion, Vector3 } from '#scene/three.ts';
import type { Person } from '#simulation/characters/person.ts';

const upright = new Matrix4();
const tipped = new Matrix4();
const rotation = new Quaternion();
const size = new Vector3();
const UP = new Vector3(0, 1, 0);

/**
 * Keeps the figure upright within a group that is tipped over for somebody who lies down: the figure lies down by
 * itself, joint by joint.
 */
export function level(figure: Object3D, group: Object3D, person: Person): void {
  const isTipped = person.prone > 0 && group.rotation.x !== 0;
  if (!isTipped) {
    figure.position.set(0, 0, 0);
    figure.quaternion.identity();
    return;
  }
  rotation.setFromAxisAngle(UP, person.yaw + Math.PI);
  upright.compose(person.aboard ? person.local : person.pos, rotation, size.setScalar(1));
  group.updateMatrix();
  upright.premultiply(tipped.copy(group.matrix).invert());
  upright.decompose(figure.position, figure.quaternion, size);
}
