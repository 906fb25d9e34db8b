import { MathUtils, Mesh, type Object3D, type PerspectiveCamera, Vector3 } from '#scene/three.ts';
import { sampleVertices } from '../../sampleVertices.ts';

/** From the model towards the camera. */
const VIEW_DIRECTION = new Vector3(1.8, 0.85, 1.8).normalize();
/** The fraction of the picture's width or height that the model spans. */
const FILL = 0.86;
const MIN_DISTANCE_METRES = 0.01;

/** Places the camera so that the model is centred and fills the picture, whatever its size and proportions. */
export function frameModel(camera: PerspectiveCamera, model: Object3D): void {
  camera.position.copy(VIEW_DIRECTION);
  camera.lookAt(0, 0, 0);
  const toView = camera.quaternion.clone().invert();
  const slopeY = FILL * Math.tan(MathUtils.degToRad(camera.fov / 2));
  const slopeX = slopeY * camera.aspect;

  // In view axes, a point is inside the right frustum plane if x + slope·z ≤ camera.x + slope·camera.z, and so on.
  let [left, right, bottom, top] = [-Infinity, -Infinity, -Infinity, -Infinity];
  let [nearest, farthest] = [-Infinity, Infinity];
  const include = (point: Vector3): void => {
    const { x, y, z } = point.applyQuaternion(toView);
    left = Math.max(left, slopeX * z - x);
    right = Math.max(right, slopeX * z + x);
    bottom = Math.max(bottom, slopeY * z - y);
    top = Math.max(top, slopeY * z + y);
    nearest = Math.max(nearest, z);
    farthest = Math.min(farthest, z);
  };
  model.updateMatrixWorld(true);
  model.traverseVisible((node) => {
    if (node instanceof Mesh) sampleVertices(node, include);
  });
  if (!Number.isFinite(nearest)) throw new Error('The model has nothing to draw');

  const z = Math.max(
    (left + right) / (2 * slopeX),
    (bottom + top) / (2 * slopeY),
    nearest + MIN_DISTANCE_METRES,
  );
  camera.position.set((right - left) / 2, (top - bottom) / 2, z).applyQuaternion(camera.quaternion);
  camera.near = (z - nearest) / 2;
  camera.far = (z - farthest) * 2;
  camera.updateProjectionMatrix();
}
