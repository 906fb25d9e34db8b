import type { MapObject } from '#content/documents/mapDocument.ts';
import type { MeshGeometry } from '#content/documents/meshGeometry.ts';
import { shade } from './materials.ts';
import { copyMaterial, MeshMaterials, plainMaterial } from './meshMaterials.ts';
import { BufferAttribute, BufferGeometry, Mesh, type MeshStandardMaterial } from './three.ts';

type Materials = MeshStandardMaterial | MeshStandardMaterial[];

/**
 * The mesh for a map object's geometry. `positions` has three numbers per vertex: in world space for static objects, in
 * metres around its own centre for a door.
 */
export function meshVisual(
  { id, color, geometry: stored }: Pick<MapObject, 'id' | 'color' | 'geometry'>,
  positions: Float32Array,
  library: MeshMaterials = new MeshMaterials(),
  { door = false } = {},
): Mesh<BufferGeometry, Materials> {
  const { groups, uv } = stored ?? {};
  const uvs = uv && Float32Array.from(uv);
  const geometry = new BufferGeometry();
  let materials: Materials;
  if (groups) {
    const runs = runsByMaterial(groups);
    geometry.setAttribute('position', new BufferAttribute(inRunOrder(positions, 3, runs), 3));
    if (uvs) {
      geometry.setAttribute('uv', new BufferAttribute(inRunOrder(uvs, 2, runs), 2));
    }
    let start = 0;
    materials = Array.from(runs, ([material, parts], slot) => {
      const count = parts.reduce((sum, part) => sum + part.count, 0);
      geometry.addGroup(start, count, slot);
      start += count;
      return library.get(material, color);
    });
  } else {
    geometry.setAttribute('position', new BufferAttribute(positions, 3));
    if (uvs) geometry.setAttribute('uv', new BufferAttribute(uvs, 2));
    materials = plainMaterial(color);
  }
  // Doors mutate their materials, so they get their own copies.
  if (door) materials = Array.isArray(materials) ? materials.map(copyMaterial) : copyMaterial(materials);
  geometry.computeVertexNormals();
  geometry.computeBoundingSphere();
  const mesh = shade(new Mesh(geometry, materials));
  Object.assign(mesh.userData, { id, structuralShadow: true });
  return mesh;
}

type Run = NonNullable<MeshGeometry['groups']>[number];
type Runs = ReadonlyMap<string, readonly Run[]>;

/** The vertex ranges of each material, in order of first appearance. */
function runsByMaterial(groups: readonly Run[]): Runs {
  const runs = new Map<string, Run[]>();
  for (const group of groups) {
    const known = runs.get(group.material);
    if (known) known.push(group);
    else runs.set(group.material, [group]);
  }
  return runs;
}

/** Makes each material's ranges contiguous, so that it takes one draw call. */
function inRunOrder(values: Float32Array, size: number, runs: Runs): Float32Array {
  const lists = [...runs.values()];
  if (lists.every((parts) => parts.length === 1)) return values;
  const ordered = new Float32Array(values.length);
  let to = 0;
  for (const { start, count } of lists.flat()) {
    ordered.set(values.subarray(start * size, (start + count) * size), to);
    to += count * size;
  }
  return ordered;
}
