// The geometry of a model file as it is placed: in metres, centred, standing on the ground.
import type { SourceMesh } from '#scene/modelFiles/sourceMesh.ts';
import { BufferAttribute, type Material, Matrix3 } from '#scene/three.ts';
import { repairNormals } from '#scene/vertexDirections.ts';
import { partBounds } from './partBounds.ts';
import type { ModelPart, ModelRayGrid } from './staticModel.ts';

/** The vertices that a mesh uses, in the order of their first use. */
interface Slice {
  mesh: SourceMesh;
  used: Uint32Array;
  /** Three indices into `used` per triangle. */
  index: Uint32Array;
}

/** The parts of a model, one per material, and the box around them. */
export function placedParts(
  meshes: ReadonlyMap<Material, readonly SourceMesh[]>,
  scale: number,
): { parts: ModelPart[]; box: ModelRayGrid['box'] } {
  const parts = Array.from(meshes, ([material, list]) => joined(material, list.map(sliceOf), scale));
  return { parts, box: standOnGround(parts) };
}

function sliceOf(mesh: SourceMesh): Slice {
  const vertices = mesh.position.length / 3;
  const corners = mesh.index?.length ?? vertices;
  const numbers = new Uint32Array(vertices);
  const used = new Uint32Array(vertices);
  const index = new Uint32Array(corners - (corners % 3));
  let count = 0;
  for (let corner = 0; corner < index.length; corner++) {
    const vertex = mesh.index ? (mesh.index[corner] ?? 0) : corner;
    let number = numbers[vertex];
    if (number === undefined) throw new Error('The file has a triangle without its corners');
    if (number === 0) {
      used[count++] = vertex;
      number = count;
      numbers[vertex] = number;
    }
    index[corner] = number - 1;
  }
  return { mesh, used: used.subarray(0, count), index };
}

function joined(material: Material, slices: readonly Slice[], scale: number): ModelPart {
  const vertices = slices.reduce((sum, { used }) => sum + used.length, 0);
  const part: ModelPart = {
    material,
    position: new Float32Array(vertices * 3),
    normal: new Float32Array(vertices * 3),
    uv: new Float32Array(vertices * 2),
    index: new Uint32Array(slices.reduce((sum, { index }) => sum + index.length, 0)),
  };
  let first = 0;
  let corner = 0;
  for (const slice of slices) {
    copyVertices(part, first, slice, scale);
    copyTriangles(part.index, corner, first, slice);
    first += slice.used.length;
    corner += slice.index.length;
  }
  repairNormals(new BufferAttribute(part.normal, 3), new BufferAttribute(part.position, 3), part.index);
  return part;
}

const normalMatrix = new Matrix3();

function copyVertices(
  { position, normal, uv }: ModelPart,
  first: number,
  { mesh, used }: Slice,
  scale: number,
): void {
  const m = mesh.transform.elements;
  const n = normalMatrix.getNormalMatrix(mesh.transform).elements;
  const source = { position: mesh.position, normal: mesh.normal, uv: mesh.uv };
  for (let at = 0; at < used.length; at++) {
    const from = (used[at] ?? 0) * 3;
    const to = (first + at) * 3;
    const x = source.position[from] ?? 0;
    const y = source.position[from + 1] ?? 0;
    const z = source.position[from + 2] ?? 0;
    position[to] = (m[0] * x + m[4] * y + m[8] * z + m[12]) * scale;
    position[to + 1] = (m[1] * x + m[5] * y + m[9] * z + m[13]) * scale;
    position[to + 2] = (m[2] * x + m[6] * y + m[10] * z + m[14]) * scale;

    if (source.normal) {
      const nx = source.normal[from] ?? 0;
      const ny = source.normal[from + 1] ?? 0;
      const nz = source.normal[from + 2] ?? 0;
      const tx = n[0] * nx + n[3] * ny + n[6] * nz;
      const ty = n[1] * nx + n[4] * ny + n[7] * nz;
      const tz = n[2] * nx + n[5] * ny + n[8] * nz;
      const length = Math.sqrt(tx * tx + ty * ty + tz * tz) || 1;
      normal[to] = tx / length;
      normal[to + 1] = ty / length;
      normal[to + 2] = tz / length;
    } else normal[to + 1] = 1;

    if (source.uv) {
      const texel = (used[at] ?? 0) * 2;
      uv[(first + at) * 2] = source.uv[texel] ?? 0;
      uv[(first + at) * 2 + 1] = source.uv[texel + 1] ?? 0;
    }
  }
}

function copyTriangles(to: Uint32Array, corner: number, first: number, { mesh, index }: Slice): void {
  // A mirroring transform flips the winding order.
  const mirrored = mesh.transform.determinant() < 0;
  for (let at = 0; at < index.length; at += 3) {
    to[corner + at] = first + (index[at] ?? 0);
    to[corner + at + 1] = first + (index[at + (mirrored ? 2 : 1)] ?? 0);
    to[corner + at + 2] = first + (index[at + (mirrored ? 1 : 2)] ?? 0);
  }
}

/** Centres the model on the ground plane and lifts what reaches below it. Returns its bounding box. */
function standOnGround(parts: readonly ModelPart[]): ModelRayGrid['box'] {
  if (parts.length === 0) return { minX: 0, maxX: 0, minY: 0, maxY: 0, minZ: 0, maxZ: 0 };
  const { minX, maxX, minY, maxY, minZ, maxZ } = partBounds(parts);
  const centerX = (minX + maxX) / 2;
  const centerZ = (minZ + maxZ) / 2;
  const sunk = Math.min(0, minY);
  for (const { position } of parts) {
    for (let at = 0; at < position.length; at += 3) {
      position[at] = (position[at] ?? 0) - centerX;
      position[at + 1] = (position[at + 1] ?? 0) - sunk;
      position[at + 2] = (position[at + 2] ?? 0) - centerZ;
    }
  }
  return {
    minX: minX - centerX,
    maxX: maxX - centerX,
    minY: minY - sunk,
    maxY: maxY - sunk,
    minZ: minZ - centerZ,
    maxZ: maxZ - centerZ,
  };
}
