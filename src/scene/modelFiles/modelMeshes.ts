// What a model file draws, read without a page: triangles, the names of their materials, and where textures lie.
import { Matrix4, Quaternion, Vector3 } from '#scene/three.ts';
import { floatsOf, indicesOf } from './accessors.ts';
import { type GltfFile, type GltfNode, type GltfPrimitive, openGltf } from './gltfFile.ts';
import { loadedMeshes } from './loadedMeshes.ts';
import { addressBeside, colorTextureOf, dataOf, materialOf, type SourceMaterial } from './sourceMaterial.ts';
import type { SourceMesh, SourceModel } from './sourceMesh.ts';

/** What the reader understands beyond the plain format. */
const KNOWN_EXTENSIONS = new Set([
  'EXT_meshopt_compression',
  'KHR_materials_unlit',
  'KHR_mesh_quantization',
  'KHR_texture_transform',
]);

/**
 * Reads a model file. `address` is its own, against which those beside it are resolved, and `read` fetches one
 * of those.
 */
export async function readModelMeshes(
  bytes: Uint8Array,
  address: string,
  read: (address: string) => Promise<Uint8Array>,
): Promise<SourceModel> {
  // A `data:` buffer is decoded on the spot; any other goes to `read` under its resolved address.
  const file = await openGltf(bytes, async (uri) => dataOf(uri)?.bytes ?? read(addressBeside(address, uri)));
  // Just the required extensions count: a file that merely uses an unknown one is still read here.
  // One unknown required name sends the whole file to `loadedMeshes`.
  const needsMore = file.description.extensionsRequired?.some((name) => !KNOWN_EXTENSIONS.has(name));
  const meshes = needsMore ? await loadedMeshes(bytes, file, address) : sceneMeshes(file, address);
  return { meshes, extras: file.description.extras };
}

function sceneMeshes(file: GltfFile, address: string): SourceMesh[] {
  const { description } = file;
  // Primitives without a material share the entry under undefined.
  const materials = new Map<number | undefined, SourceMaterial>();
  const found: SourceMesh[] = [];
  const visited = new Set<number>();
  const visit = (nodeNumber: number, parent: Matrix4): void => {
    const node = description.nodes?.[nodeNumber];
    // The set spans the whole walk, so it refuses a node with two parents as well as a cycle,
    // which would otherwise recurse without end. A number that names no node fails here too.
    if (!node || visited.has(nodeNumber))
      throw new Error(`The file's nodes form no tree at node ${nodeNumber}`);
    visited.add(nodeNumber);
    // Parent first: under a parent moved by 1, a child scaled by 2 takes x = 3 to 1 + 2 * 3 = 7.
    const transform = new Matrix4().multiplyMatrices(parent, placeOf(node));
    for (const primitive of meshOf(file, node)) {
      const { attributes, material: materialNumber, mode = TRIANGLES } = primitive;
      // Modes 0 to 3 are points and lines, which have no triangles.
      if (attributes.POSITION === undefined || mode < TRIANGLES) continue;
      let material = materials.get(materialNumber);
      if (!material) {
        material = materialOf(file, materialNumber, address);
        materials.set(materialNumber, material);
      }
      // The colour texture picks the UV set: `texCoord` 1 reads TEXCOORD_1, and no texture means
      // TEXCOORD_0.
      const uv = attributes[`TEXCOORD_${colorTextureOf(file, materialNumber)?.texCoord ?? 0}`];
      const indices = primitive.indices === undefined ? undefined : indicesOf(file, primitive.indices);
      const position = floatsOf(file, attributes.POSITION, 3);
      found.push({
        material,
        transform,
        position,
        normal: attributes.NORMAL === undefined ? undefined : floatsOf(file, attributes.NORMAL, 3),
        uv: uv === undefined ? undefined : floatsOf(file, uv, 2),
        index: mode === TRIANGLES ? indices : unrolled(indices, position.length / 3, mode),
      });
    }
    for (const child of node.children ?? []) visit(child, transform);
  };
  // Nodes that the chosen scene doesn't reach are left out; without any scene the result is empty.
  const scene = description.scenes?.[description.scene ?? 0];
  for (const node of scene?.nodes ?? []) visit(node, new Matrix4());
  return found;
}

const TRIANGLES = 4;
const TRIANGLE_STRIP = 5;

/** The single triangles of a strip or a fan. */
function unrolled(indices: ArrayLike<number> | undefined, vertices: number, mode: number): number[] {
  // Without indices, a corner's place in the order is its vertex number.
  const vertexAt = (corner: number): number => indices?.[corner] ?? corner;
  const triangles: number[] = [];
  // Fewer than three corners give no triangle.
  for (let last = 2; last < (indices?.length ?? vertices); last++) {
    // A fan of five corners gives (0,1,2), (0,2,3), (0,3,4).
    if (mode !== TRIANGLE_STRIP) triangles.push(vertexAt(0), vertexAt(last - 1), vertexAt(last));
    else if (last % 2 === 0) triangles.push(vertexAt(last - 2), vertexAt(last - 1), vertexAt(last));
    else triangles.push(vertexAt(last - 1), vertexAt(last - 2), vertexAt(last));
  }
  return triangles;
}

function meshOf({ description }: GltfFile, { mesh }: GltfNode): readonly GltfPrimitive[] {
  // A node without a mesh is a mere group, whereas a number without a mesh behind it is an error.
  if (mesh === undefined) return [];
  const found = description.meshes?.[mesh];
  if (!found) throw new Error(`The file has no mesh ${mesh}`);
  return found.primitives;
}

/**
 * A `matrix` wins over the separate parts. Otherwise the parts apply as scale, rotation, then
 * translation, and a missing one changes nothing.
 */
function placeOf({
  matrix,
  translation = [0, 0, 0],
  rotation = [0, 0, 0, 1],
  scale = [1, 1, 1],
}: GltfNode): Matrix4 {
  const place = new Matrix4();
  return matrix
    ? place.fromArray(matrix)
    : place.compose(new Vector3(...translation), new Quaternion(...rotation), new Vector3(...scale));
}
