// The coast of a map in the sea: beyond the edge of its terrain the ground slopes down to the seabed.
import type { TerrainGrid } from '#content/documents/terrainGrid.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { terrainHeight } from './documentTerrain.ts';

/** In metres. Where the edge itself lies lower, the seabed goes on at its height. */
const SEABED_HEIGHT = -8;
/** In metres: from here down to the sea, the surface of the edge turns into sand. */
const BEACH_HEIGHT = 1.5;
/** Rise over run. */
const SLOPE = 0.6;
/** How far the seabed reaches beyond the foot of the slope, in metres. */
const SEABED_REACH = 200;

/** The height of the ground on the terrain and around it. */
export function coastHeight(terrain: TerrainGrid, x: number, z: number): number {
  const { width, depth, cell, origin } = terrain;
  const height = terrainHeight(terrain, x, z);
  const east = x - origin[0];
  const south = z - origin[2];
  const away = Math.max(-east, east - (width - 1) * cell, -south, south - (depth - 1) * cell);
  return away > 0 ? Math.max(Math.min(height, SEABED_HEIGHT), height - away * SLOPE) : height;
}

/** The ground around the terrain: three floats per vertex, three vertices per triangle. All triangles face up. */
export function coastTriangles(terrain: TerrainGrid): Float32Array {
  const lines = [...outwardLines(terrain)];
  const vertices: number[] = [];
  for (const [index, line] of lines.entries()) {
    const next = lines[(index + 1) % lines.length] ?? line;
    for (let n = 1; n < line.length; n++) {
      const [inner, outer, nextInner, nextOuter] = [line[n - 1], line[n], next[n - 1], next[n]] as Quad;
      addTriangle(vertices, inner, nextInner, outer);
      addTriangle(vertices, nextInner, nextOuter, outer);
    }
  }
  return Float32Array.from(vertices);
}

type Quad = [Vector3Tuple, Vector3Tuple, Vector3Tuple, Vector3Tuple];

const isSame = (a: Vector3Tuple, b: Vector3Tuple): boolean => a[0] === b[0] && a[2] === b[2];

/** Adds a triangle, unless two of its corners are the same. */
function addTriangle(vertices: number[], a: Vector3Tuple, b: Vector3Tuple, c: Vector3Tuple): void {
  if (!isSame(a, b) && !isSame(b, c) && !isSame(c, a)) vertices.push(...a, ...b, ...c);
}

/** The lines from the edge's samples down to the seabed and out to sea, clockwise. Corners have three. */
function* outwardLines(terrain: TerrainGrid): Generator<readonly Vector3Tuple[]> {
  const { width, depth } = terrain;
  let [column, row] = [0, 0];
  let [east, south] = [0, -1];
  for (const steps of [width - 1, depth - 1, width - 1, depth - 1]) {
    const [alongEast, alongSouth] = [-south, east];
    yield lineFrom(terrain, column, row, east - alongEast, south - alongSouth);
    yield lineFrom(terrain, column, row, east, south);
    for (let step = 0; step < steps; step++) {
      column += alongEast;
      row += alongSouth;
      yield lineFrom(terrain, column, row, east, south);
    }
    [east, south] = [alongEast, alongSouth];
  }
}

/** The points of a line where the slope, its surface or the seabed begins or ends. */
function lineFrom(
  { width, cell, origin, heights }: TerrainGrid,
  column: number,
  row: number,
  east: number,
  south: number,
): readonly Vector3Tuple[] {
  const x = origin[0] + column * cell;
  const z = origin[2] + row * cell;
  const edge = origin[1] + (heights[row * width + column] ?? 0);
  const seabed = Math.min(edge, SEABED_HEIGHT);
  const point = (y: number, reach = 0): Vector3Tuple => {
    const away = (edge - y) / SLOPE + reach;
    return [x + east * away, y, z + south * away];
  };
  return [
    point(edge),
    point(Math.min(edge, BEACH_HEIGHT)),
    point(Math.min(edge, 0)),
    point(seabed),
    point(seabed, SEABED_REACH),
  ];
}
