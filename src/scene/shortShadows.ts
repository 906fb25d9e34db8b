// Leaves out of a shadow map what is too low for its resolution, without a draw call more.
import type { Camera, Mesh, OrthographicCamera } from './three.ts';

/** The shortest shadow worth drawing, as a fraction of the width that the shadow map covers. */
const SHORTEST_SHADOW = 0.003;

/** One of the models merged into a mesh. */
export interface Caster {
  /** Of its top above the ground. */
  readonly height: number;
  /** The length of its part of the index. */
  readonly corners: number;
}

/** Lets each shadow map draw only the tall models of a mesh, which must come first in its index. */
export function omitShortShadows(mesh: Mesh, tallestFirst: readonly Caster[]): void {
  const { drawRange } = mesh.geometry;
  let whole = drawRange.count;
  mesh.onBeforeShadow = (_renderer, _object, _camera, shadowCamera) => {
    whole = drawRange.count;
    drawRange.count = Math.min(whole, cornersAbove(tallestFirst, lowestCaster(shadowCamera)));
  };
  mesh.onAfterShadow = () => {
    drawRange.count = whole;
  };
}

/** The lower the sun, the longer the shadows. */
function lowestCaster(shadowCamera: Camera): number {
  const { left, right } = shadowCamera as OrthographicCamera;
  const [, , , , , , , , , towardsLight = 0] = shadowCamera.matrixWorld.elements;
  return (right - left) * SHORTEST_SHADOW * Math.abs(towardsLight);
}

function cornersAbove(tallestFirst: readonly Caster[], height: number): number {
  let corners = 0;
  for (const caster of tallestFirst) {
    if (caster.height < height) break;
    corners += caster.corners;
  }
  return corners;
}
