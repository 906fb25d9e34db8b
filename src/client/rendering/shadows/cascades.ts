// The geometry of cascaded shadow maps: the frustum slice that each cascade serves, and its shadow box, which is
// stabilized against shimmering.
import type { V } from '#core/vector.ts';
import type { DirectionalLight } from '#scene/three.ts';
import { snapToTexels } from '../lighting/naturalLight.ts';

export const CASCADES = 3;
/** Metres by which a shadow box extends towards the light, to include tall casters outside the covered area. */
const LIGHT_MARGIN = 220;
/** Metres from the camera. Keeps the first cascade sharp. */
const MAX_FIRST_CASCADE_DISTANCE = 32;

/** The cascade split distances in metres: the average of uniform and logarithmic splits. */
export function cascadeSplits(near: number, far: number, count = CASCADES): number[] {
  return Array.from({ length: count }, (_, i) => {
    const share = (i + 1) / count;
    return (near + (far - near) * share + near * (far / near) ** share) / 2;
  });
}

/** A bounding sphere of the view frustum, in metres; `distance` is its centre's along the view direction. */
export interface BoundingSphere {
  readonly distance: number;
  readonly radius: number;
}

/** Bounds the frustum up to a distance; `angle` is its half diagonal field of view in radians. */
function viewBoundingSphere(distance: number, angle: number): BoundingSphere {
  const wide = Math.max(angle, Math.PI / 4);
  return { distance: distance * Math.cos(wide), radius: distance * Math.sin(wide) };
}

/** The bounding sphere of each cascade. */
export const cascadeSpheres = (splits: readonly number[], angle: number): BoundingSphere[] =>
  splits.map((split, i) =>
    viewBoundingSphere(i === 0 ? Math.min(split, MAX_FIRST_CASCADE_DISTANCE) : split, angle),
  );

/** Fits a light's shadow box around a world-space sphere. */
export function placeCascade(light: DirectionalLight, center: V, radius: number, towardsLight: V): void {
  const { camera, mapSize } = light.shadow;
  if (camera.right !== radius) {
    camera.left = camera.bottom = -radius;
    camera.right = camera.top = radius;
    camera.near = 1;
    camera.far = LIGHT_MARGIN + radius * 2;
    camera.updateProjectionMatrix();
  }
  light.target.position.copy(center);
  snapToTexels(light.target.position, towardsLight, (radius * 2) / mapSize.x);
  light.position.copy(light.target.position).addScaledVector(towardsLight, LIGHT_MARGIN + radius);
}

export const cascadeCenter = (camera: V, view: V, { distance }: BoundingSphere, target: V): V =>
  target.copy(camera).addScaledVector(view, distance);
