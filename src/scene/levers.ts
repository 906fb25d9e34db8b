import { partsOf } from './switchedParts.ts';
import { Box3, type BufferAttribute, type Object3D, Vector3 } from './three.ts';

/**
 * Turns a model's levers down while `power` is hidden. They are modelled pointing up and to the front, with the hinge at
 * the lower back edge.
 */
export function turnLevers(model: Object3D, power: Object3D): void {
  for (const lever of partsOf(model, 'lever')) {
    const position = lever.geometry.getAttribute('position') as BufferAttribute;
    const { min, max } = new Box3().setFromBufferAttribute(position);
    const down = 2 * Math.atan2(max.y - min.y, max.z - min.z);
    const hinge = new Vector3(0, min.y, min.z);
    lever.onBeforeRender = () => {
      const angle = power.visible ? 0 : down;
      if (lever.rotation.x === angle) return;
      lever.rotation.x = angle;
      lever.position.copy(hinge).applyEuler(lever.rotation).negate().add(hinge);
      lever.updateWorldMatrix(false, false);
    };
  }
}
