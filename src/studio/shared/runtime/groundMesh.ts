// Rewrites the mesh of a map's editable ground, for the preview of a stroke and for a committed one.
import type { Shared } from '#content/documents/mapDocument.ts';
import type { TerrainGrid } from '#content/documents/terrainGrid.ts';
import { sameData } from '#core/plainData.ts';
import { updateTerrainPaint } from '#scene/ground/terrainPaint.ts';
import { Box3, BufferAttribute, BufferGeometry, type Mesh, Sphere, Vector3 } from '#scene/three.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { coastGeometry, GROUND, groundGeometry } from '#simulation/map/document/documentGround.ts';
import { terrainTriangles } from '#simulation/map/document/documentTerrain.ts';

type Grid = Shared<TerrainGrid>;

const VERTICES_PER_CELL = 6;

/** A copy of the grid that each ground mesh shows. */
const shownGrids = new WeakMap<Mesh, Grid>();

const layoutOf = ({ width, depth, cell, origin, textureScale = 4 }: Grid) => [
  width,
  depth,
  cell,
  textureScale,
  ...origin,
];

/** Whether two grids have the same vertices, apart from their heights and surfaces. */
export const hasSameLayout = (a: Grid, b: Grid): boolean => sameData(layoutOf(a), layoutOf(b));

/** Makes the ground mesh show a grid. Only the rows that differ are rewritten and uploaded, and the coast around them. */
export function showTerrain({ chunks }: Pick<BuiltMap, 'chunks'>, grid: Grid): void {
  const mesh = chunks.find(({ name }) => name === GROUND) as Mesh | undefined;
  if (!mesh) return;
  const shown = shownGrids.get(mesh);
  if (shown && hasSameLayout(shown, grid)) {
    const rows = changedRows(shown, grid);
    if (!rows) return;
    // A sample belongs to the cells on both sides of it, and its paint blends into the next.
    rewriteRows(mesh.geometry, grid, Math.max(0, rows.first - 1), Math.min(grid.depth - 1, rows.last + 2));
  } else {
    mesh.geometry.dispose();
    mesh.geometry = groundGeometry(grid as TerrainGrid, terrainTriangles(grid as TerrainGrid).vertices);
  }
  const [coast] = mesh.children as Mesh[];
  if (coast && !(shown && hasSameEdge(shown, grid))) {
    coast.geometry.dispose();
    coast.geometry = coastGeometry(grid as TerrainGrid);
  }
  shownGrids.set(mesh, { ...grid, heights: grid.heights.slice(), paint: grid.paint?.slice() });
}

/** Whether a sample differs between two grids of the same layout. */
const differs = (before: Grid, after: Grid, index: number): boolean =>
  after.heights[index] !== before.heights[index] ||
  (after.paint?.[index] ?? after.surface) !== (before.paint?.[index] ?? before.surface);

/** Whether nothing has changed at the edge, whose paint stands in its last cells. */
function hasSameEdge(before: Grid, after: Grid): boolean {
  const { width, depth } = after;
  return (
    hasSameLayout(before, after) &&
    !after.heights.some((_, index) => {
      const column = index % width;
      const row = Math.floor(index / width);
      const isAtEdge = column === 0 || row === 0 || column >= width - 2 || row >= depth - 2;
      return isAtEdge && differs(before, after, index);
    })
  );
}

function changedRows(before: Grid, after: Grid): { first: number; last: number } | undefined {
  const isChanged = (_: number, index: number): boolean => differs(before, after, index);
  const first = after.heights.findIndex(isChanged);
  if (first < 0) return undefined;
  const last = after.heights.findLastIndex(isChanged);
  return { first: Math.floor(first / after.width), last: Math.floor(last / after.width) };
}

/** Rewrites the cell rows from `from` up to `to`, through a geometry whose attributes are views of those rows. */
function rewriteRows(geometry: BufferGeometry, grid: Grid, from: number, to: number): void {
  const { width, cell, origin, heights } = grid;
  const rowVertices = (width - 1) * VERTICES_PER_CELL;
  const band = new BufferGeometry();
  for (const [name, attribute] of Object.entries(geometry.attributes) as [string, BufferAttribute][]) {
    const { array, itemSize, normalized } = attribute;
    const start = from * rowVertices * itemSize;
    const end = to * rowVertices * itemSize;
    band.setAttribute(name, new BufferAttribute(array.subarray(start, end), itemSize, normalized));
    attribute.addUpdateRange(start, end - start);
    attribute.needsUpdate = true;
  }
  const position = band.getAttribute('position');
  for (let vertex = 0; vertex < position.count; vertex++) {
    const column = Math.round((position.getX(vertex) - origin[0]) / cell);
    const row = Math.round((position.getZ(vertex) - origin[2]) / cell);
    position.setY(vertex, origin[1] + (heights[row * width + column] ?? 0));
  }
  band.computeVertexNormals();
  updateTerrainPaint(band, grid as TerrainGrid);
  geometry.boundingSphere = boundingSphere(grid);
}

function boundingSphere({ width, depth, cell, origin, heights }: Grid): Sphere {
  const lowest = heights.reduce((low, height) => Math.min(low, height));
  const highest = heights.reduce((high, height) => Math.max(high, height));
  return new Box3(new Vector3(0, lowest, 0), new Vector3((width - 1) * cell, highest, (depth - 1) * cell))
    .translate(new Vector3(...origin))
    .getBoundingSphere(new Sphere());
}
