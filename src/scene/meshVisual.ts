import type { MapObject } from '#content/documents/mapDocument.ts';
import type { MeshGeometry } from '#content/documents/meshGeometry.ts';
import { shade } from './materials.ts';
import { MeshMaterials, plainMaterial } from './meshMaterials.ts';
import { BufferAttribute, BufferGeometry, Mesh, type MeshStandardMaterial } from './three.ts';

type Looks = MeshStandardMaterial | MeshStandardMaterial[];

/**
 * What a map object's own triangles look like. `positions` has three numbers a corner: in the world for what stands
 * still, in metres around its own middle for a door.
 */
export function meshVisual(
  { id, color, geometry: stored }: Pick<MapObject, 'id' | 'color' | 'geometry'>,
  positions: Float32Array,
  library: MeshMaterials = new MeshMaterials(),
  { door = false } = {},
): Mesh<BufferGeometry, Looks> {
  const { groups, uv } = stored ?? {};
  const texturePoints = uv && Float32Array.from(uv);
  const geometry = new BufferGeometry();
  let looks: Looks;
  if (groups) {
    const runs = runsByMaterial(groups);
    geometry.setAttribute('position', new BufferAttribute(inRunOrder(positions, 3, runs), 3));
    if (texturePoints) {
      geometry.setAttribute('uv', new BufferAttribute(inRunOrder(texturePoints, 2, runs), 2));
    }
    let start = 0;
    looks = Array.from(runs, ([material, parts], slot) => {
      const count = parts.reduce((sum, part) => sum + part.count, 0);
      geometry.addGroup(start, count, slot);
      start += count;
      return library.get(material, color);
    });
  } else {
    geometry.setAttribute('position', new BufferAttribute(positions, 3));
    if (texturePoints) geometry.setAttribute('uv', new BufferAttribute(texturePoints, 2));
    looks = plainMaterial(color);
  }
  // Doors change their looks, which the map's other triangles must not show.
  if (door) looks = Array.isArray(looks) ? looks.map((look) => look.clone()) : looks.clone();
  geometry.computeVertexNormals();
  geometry.computeBoundingSphere();
  const mesh = shade(new Mesh(geometry, looks));
  Object.assign(mesh.userData, { id, structuralShadow: true });
  return mesh;
}

type Run = NonNullable<MeshGeometry['groups']>[number];
type Runs = ReadonlyMap<string, readonly Run[]>;

/** The runs of each material, in the order in which materials first appear. */
function runsByMaterial(groups: readonly Run[]): Runs {
  const runs = new Map<string, Run[]>();
  for (const group of groups) {
    const known = runs.get(group.material);
    if (known) known.push(group);
    else runs.set(group.material, [group]);
  }
  return runs;
}

/** Brings the runs of a material together, so that it draws in one call however often it appears. */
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
