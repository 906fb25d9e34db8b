// Where the maps of the sun's far shadows lie: which part of the view each serves, and which box of the world it
// covers, so that its texels stay where they are while the view moves.
import type { V } from '#core/vector.ts';
import type { DirectionalLight } from '#scene/three.ts';
import { snapToTexels } from '../lighting/naturalLight.ts';

export const CASCADES = 3;
/** How far a map reaches back towards the light beyond what it covers, in metres: high things far away cast shadows. */
const LIGHT_MARGIN = 220;
/** The nearest map ends here at the latest, in metres from the camera: so it stays crisp, and the next is fine enough. */
const CRISP_DISTANCE = 32;

/** The distances in metres at which the maps hand over: halfway between even and proportional steps. */
export function cascadeBorders(near: number, far: number, count = CASCADES): number[] {
  return Array.from({ length: count }, (_, i) => {
    const share = (i + 1) / count;
    return (near + (far - near) * share + near * (far / near) ** share) / 2;
  });
}

/** A ball around what the camera sees. Distances are in metres, the middle's along the view. */
export interface ViewBall {
  readonly distance: number;
  readonly radius: number;
}

/** The ball around all that is seen up to a distance, for a view whose corners are `angle` radians off its middle. */
export function viewBall(distance: number, angle: number): ViewBall {
  const wide = Math.max(angle, Math.PI / 4);
  return { distance: distance * Math.cos(wide), radius: distance * Math.sin(wide) };
}

/** The balls of all maps, for a view that hands over at the borders. */
export const cascadeBalls = (borders: readonly number[], angle: number): ViewBall[] =>
  borders.map((border, i) => viewBall(i === 0 ? Math.min(border, CRISP_DISTANCE) : border, angle));

/** Fits a light's shadow box around a ball in the world. */
export function placeCascade(light: DirectionalLight, middle: V, radius: number, towardsLight: V): void {
  const { camera, mapSize } = light.shadow;
  if (camera.right !== radius) {
    camera.left = camera.bottom = -radius;
    camera.right = camera.top = radius;
    camera.near = 1;
    camera.far = LIGHT_MARGIN + radius * 2;
    camera.updateProjectionMatrix();
  }
  light.target.position.copy(middle);
  snapToTexels(light.target.position, towardsLight, (radius * 2) / mapSize.x);
  light.position.copy(light.target.position).addScaledVector(towardsLight, LIGHT_MARGIN + radius);
}

export const cascadeMiddle = (camera: V, view: V, { distance }: ViewBall, target: V): V =>
  target.copy(camera).addScaledVector(view, distance);
