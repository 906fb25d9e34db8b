// Triangulates the visible faces, and batches them into the meshes that an author can select.
import { MAX_TRIANGLES } from '#content/documents/meshGeometry.ts';
import { assert } from '#core/checks.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { type BspFile, readCoordinate } from './bspFile.ts';
import { type FaceMaterial, faceMaterials } from './bspMaterials.ts';
import type { BrushModel } from './bspModels.ts';
import { convert } from './coordinates.ts';
import { triangulate } from './triangulate.ts';

/** The triangles of one brush entity, or of the world's faces with one material in one grid cell. */
export interface FaceGroup {
  readonly model: BrushModel;
  /** The material of its first face. */
  readonly material: string;
  /** World-space metres. */
  readonly positions: number[];
  readonly uv: number[];
  readonly runs: { readonly start: number; count: number; readonly material: string }[];
}

interface ImportedFaces {
  readonly groups: readonly FaceGroup[];
  readonly triangles: number;
  readonly skippedFaces: number;
  readonly skippedDisplacements: number;
}

interface Corner {
  readonly position: Vector3Tuple;
  readonly uv: readonly [number, number];
}

const MAX_FACE_EDGES = 1024;
const GROUP_CELL_METRES = 32;

export function readFaces(bsp: BspFile, models: readonly BrushModel[]): ImportedFaces {
  const { file } = bsp;
  const materialOf = faceMaterials(bsp);
  const groups = new Map<string, FaceGroup>();
  const counts = { triangles: 0, skippedFaces: 0, skippedDisplacements: 0 };
  for (const model of models) {
    for (let index = 0; index < model.faceCount; index++) {
      const face = bsp.faces.at(model.firstFace + index);
      const [firstEdge, edgeCount, texinfo] = [file.i32(face + 4), file.i16(face + 8), file.i16(face + 10)];
      if (edgeCount < 3 || texinfo < 0) continue;
      assert(
        edgeCount <= MAX_FACE_EDGES && firstEdge >= 0 && firstEdge + edgeCount <= bsp.surfedges.count,
        'Invalid BSP face edges',
      );
      const material = materialOf(texinfo);
      if (!material.visible) counts.skippedFaces++;
      else if (file.i16(face + 12) >= 0) counts.skippedDisplacements++;
      else {
        const polygon: Corner[] = [];
        for (let n = 0; n < edgeCount; n++) polygon.push(readCorner(bsp, firstEdge + n, model, material));
        counts.triangles += edgeCount - 2;
        assert(counts.triangles <= MAX_TRIANGLES, `BSP exceeds ${MAX_TRIANGLES} imported triangles`);
        const key = model.entity ? `*${model.index}` : `${cellOf(polygon)} ${material.name}`;
        const group = groups.get(key) ?? { model, material: material.name, positions: [], uv: [], runs: [] };
        groups.set(key, group);
        addPolygon(group, polygon, material.name);
      }
    }
  }
  assert(counts.triangles > 0, 'BSP has no supported visible faces');
  return { groups: [...groups.values()], ...counts };
}

function readCorner(
  { file, surfedges, edges, vertexes }: BspFile,
  surfedge: number,
  { origin, yaw }: BrushModel,
  material: FaceMaterial,
): Corner {
  // A negative index walks the edge backwards.
  const edge = file.i32(surfedges.at(surfedge));
  const vertex = vertexes.at(file.u16(edge >= 0 ? edges.at(edge) : edges.at(-edge) + 2));
  const x = readCoordinate(file, vertex);
  const y = readCoordinate(file, vertex + 4);
  const z = readCoordinate(file, vertex + 8);
  const cos = Math.cos(yaw);
  const sin = Math.sin(yaw);
  return {
    position: convert([origin[0] + x * cos - y * sin, origin[1] + x * sin + y * cos, origin[2] + z]),
    uv: material.uvOf([x, y, z]),
  };
}

/** The grid cell of the polygon's centroid. */
function cellOf(polygon: readonly Corner[]): string {
  const along = (axis: 0 | 2): number => {
    const sum = polygon.reduce((total, { position }) => total + position[axis], 0);
    return Math.floor(sum / polygon.length / GROUP_CELL_METRES);
  };
  return `${along(0)},${along(2)}`;
}

function addPolygon({ positions, uv, runs }: FaceGroup, polygon: readonly Corner[], material: string): void {
  const start = positions.length / 3;
  // Source faces wind clockwise, ours counter-clockwise.
  for (const index of triangulate(polygon.map(({ position }) => position)).flat()) {
    const { position, uv: texel } = polygon[index] as Corner;
    positions.push(position[0], position[1], position[2]);
    uv.push(texel[0], texel[1]);
  }
  const count = positions.length / 3 - start;
  const last = runs.at(-1);
  if (last?.material === material) last.count += count;
  else runs.push({ start, count, material });
}
