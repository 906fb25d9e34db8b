// Where the maps of the sun's far shadows lie: which part of the view each serves, and which box of the world it
// covers, so that its texels stay where they are while the view moves.
import type { V } from '#core/vector.ts';
import type { DirectionalLight } from '#scene/three.ts';
import { snapToTexels } from './naturalLight.ts';

export const CASCADES = 3;
/** How far a map reaches back towards the light beyond what it covers, in metres: high things far away cast shadows. */
const LIGHT_MARGIN = 220;
/** The nearest map covers no more than this around its middle, in metres, and stays crisp; the next serves the rest. */
const NEAR_REACH = 40;

/** The distances in metres at which the maps hand over: halfway between even and proportional steps. */
export function cascadeBorders(near: number, far: number, count = CASCADES): number[] {
  return Array.from({ length: count }, (_, i) => {
    const share = (i + 1) / count;
    return (near + (far - near) * share + near * (far / near) ** share) / 2;
  });
}

/** A ball around a stretch of the view. Distances are metres from the camera along its view. */
export interface ViewBall {
  readonly distance: number;
  readonly radius: number;
}

/** The smallest ball around the view between two distances; `spread` is the tangent of half its diagonal angle. */
export function viewBall(near: number, far: number, spread: number): ViewBall {
  const square = spread * spread;
  const distance = Math.min(far, ((near + far) / 2) * (1 + square));
  const radius = Math.max(
    Math.hypot(far - distance, far * spread),
    Math.hypot(distance - near, near * spread),
  );
  return { distance, radius };
}

/** The balls of all maps, for a view that is `spread` wide and hands over at the borders. */
export const cascadeBalls = (near: number, borders: readonly number[], spread: number): ViewBall[] =>
  borders.map((border, i) => {
    const ball = viewBall(borders[i - 1] ?? near, border, spread);
    return i > 0 || ball.radius <= NEAR_REACH ? ball : { distance: NEAR_REACH * 0.8, radius: NEAR_REACH };
  });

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
