import { BufferAttribute, GridHelper } from '#scene/three.ts';

const CENTRE_COLOR = 0x6d9c94;
const LINE_COLOR = 0x5c786e;
const MAX_CELLS = 128;

/** Lines in the depth buffer would darken the ground around them by ambient occlusion. */
export const WITHOUT_DEPTH = { transparent: true, depthWrite: false };

/** A square grid of one-metre cells, or of larger ones where that would be too many. */
export function referenceGrid(side: number): GridHelper {
  const cells = Math.min(MAX_CELLS, Math.ceil(side));
  const grid = new GridHelper(side, cells, CENTRE_COLOR, LINE_COLOR);
  grid.material.setValues(WITHOUT_DEPTH);
  // Software renderers drop a line that ends behind the camera, so every line is drawn cell by cell.
  for (const name of ['position', 'color']) {
    grid.geometry.setAttribute(name, subdivided(grid.geometry.getAttribute(name).array, cells));
  }
  return grid;
}

/** Splits line segments, of two vertices with three components each, into equal pieces. */
function subdivided(segments: ArrayLike<number>, pieces: number): BufferAttribute {
  const values = new Float32Array(segments.length * pieces);
  let next = 0;
  for (let start = 0; start < segments.length; start += 6) {
    for (let vertex = 0; vertex < 2 * pieces; vertex++) {
      const fraction = Math.ceil(vertex / 2) / pieces;
      for (let at = start; at < start + 3; at++) {
        values[next++] = (segments[at] ?? 0) * (1 - fraction) + (segments[at + 3] ?? 0) * fraction;
      }
    }
  }
  return new BufferAttribute(values, 3);
}
