// What a model file draws, read without a page: triangles, the names of their materials, and where textures lie.
import { Color, LinearSRGBColorSpace, Matrix4, Quaternion, Vector3 } from '#scene/three.ts';
import { floatsOf, indicesOf } from './accessors.ts';
import { bytesOfBase64 } from './assetFiles.ts';
import { type GltfFile, type GltfNode, type GltfPrimitive, type GltfSampler, openGltf } from './gltfFile.ts';

export interface SourceTexture {
  /** The image's address. An image inside a model file has the file's address, "#image" and its number. */
  source: string;
  /** The image itself, where it is stored in the model's file. */
  bytes?: Uint8Array;
  mimeType?: string;
  sampler: GltfSampler;
}

export interface SourceMaterial {
  name: string;
  color: Color;
  texture?: SourceTexture;
}

/** Triangles of one material as they lie in their file, and the transform that puts them in their place. */
export interface SourceMesh {
  material: SourceMaterial;
  transform: Matrix4;
  /** Three numbers a vertex. */
  position: Float32Array;
  normal?: Float32Array;
  /** Two numbers a vertex. */
  uv?: Float32Array;
  /** Three vertex numbers a triangle; the vertices in their order when missing. */
  index?: ArrayLike<number>;
}

/** What the reader understands beyond the plain format. A file that requires more is refused. */
const KNOWN_EXTENSIONS = new Set(['KHR_mesh_quantization', 'KHR_texture_transform', 'KHR_materials_unlit']);

/**
 * Reads a model file. `address` is its own, against which those beside it are resolved, and `read` fetches one
 * of those.
 */
export async function readModelMeshes(
  bytes: Uint8Array,
  address: string,
  read: (address: string) => Promise<Uint8Array>,
): Promise<SourceMesh[]> {
  const file = await openGltf(bytes, async (uri) => dataOf(uri)?.bytes ?? read(addressBeside(address, uri)));
  const unknown = file.description.extensionsRequired?.find((name) => !KNOWN_EXTENSIONS.has(name));
  if (unknown !== undefined) throw new Error(`The file requires ${unknown}, which can't be read here`);
  return sceneMeshes(file, address);
}

function sceneMeshes(file: GltfFile, address: string): SourceMesh[] {
  const { description } = file;
  const materials = new Map<number | undefined, SourceMaterial>();
  const found: SourceMesh[] = [];
  const visit = (nodeNumber: number, parent: Matrix4, depth: number): void => {
    const node = description.nodes?.[nodeNumber];
    if (!node || depth > 256) throw new Error(`The file's nodes do not form a tree at node ${nodeNumber}`);
    const transform = new Matrix4().multiplyMatrices(parent, placeOf(node));
    for (const primitive of meshOf(file, node)) {
      const { attributes, material: materialNumber, mode = TRIANGLES } = primitive;
      if (attributes.POSITION === undefined || mode < TRIANGLES) continue;
      let material = materials.get(materialNumber);
      if (!material) {
        material = materialOf(file, materialNumber, address);
        materials.set(materialNumber, material);
      }
      const uv = attributes[`TEXCOORD_${textureOf(file, materialNumber)?.texCoord ?? 0}`];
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
    for (const child of node.children ?? []) visit(child, transform, depth + 1);
  };
  const scene = description.scenes?.[description.scene ?? 0];
  for (const node of scene?.nodes ?? []) visit(node, new Matrix4(), 0);
  return found;
}

const TRIANGLES = 4;
const TRIANGLE_STRIP = 5;

/** The single triangles of a strip or a fan. */
function unrolled(indices: ArrayLike<number> | undefined, vertices: number, mode: number): number[] {
  const vertexAt = (corner: number): number => indices?.[corner] ?? corner;
  const triangles: number[] = [];
  for (let last = 2; last < (indices?.length ?? vertices); last++) {
    if (mode !== TRIANGLE_STRIP) triangles.push(vertexAt(0), vertexAt(last - 1), vertexAt(last));
    else if (last % 2 === 0) triangles.push(vertexAt(last - 2), vertexAt(last - 1), vertexAt(last));
    else triangles.push(vertexAt(last - 1), vertexAt(last - 2), vertexAt(last));
  }
  return triangles;
}

function meshOf({ description }: GltfFile, { mesh }: GltfNode): readonly GltfPrimitive[] {
  if (mesh === undefined) return [];
  const found = description.meshes?.[mesh];
  if (!found) throw new Error(`The file has no mesh ${mesh}`);
  return found.primitives;
}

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

const textureOf = ({ description }: GltfFile, materialNumber = -1) =>
  description.materials?.[materialNumber]?.pbrMetallicRoughness?.baseColorTexture;

function materialOf(file: GltfFile, materialNumber: number | undefined, address: string): SourceMaterial {
  const { materials, textures, images, samplers, bufferViews } = file.description;
  const { name = '', pbrMetallicRoughness } = materials?.[materialNumber ?? -1] ?? {};
  const [r, g, b] = pbrMetallicRoughness?.baseColorFactor ?? [1, 1, 1];
  const material: SourceMaterial = { name, color: new Color().setRGB(r, g, b, LinearSRGBColorSpace) };

  const texture = textureOf(file, materialNumber);
  const { source: imageNumber, sampler: samplerNumber = -1 } = textures?.[texture?.index ?? -1] ?? {};
  const image = images?.[imageNumber ?? -1];
  if (!image) return material;
  const { uri, bufferView, mimeType } = image;
  const sampler = samplers?.[samplerNumber] ?? {};
  const data = uri === undefined ? undefined : dataOf(uri);
  if (uri !== undefined && !data) {
    material.texture = { source: addressBeside(address, uri), sampler };
    return material;
  }
  const view = bufferViews?.[bufferView ?? -1];
  const start = view?.byteOffset ?? 0;
  material.texture = {
    source: `${address}#image${imageNumber}`,
    sampler,
    mimeType: data?.mimeType ?? mimeType,
    bytes: data?.bytes ?? (view && file.buffers[view.buffer]?.subarray(start, start + view.byteLength)),
  };
  return material;
}

const ROOT = 'content://root/';

/** The address of what a file names relative to itself. */
function addressBeside(address: string, uri: string): string {
  const { href } = new URL(uri, new URL(address, ROOT));
  return href.startsWith(ROOT) ? decodeURI(href.slice(ROOT.length)) : href;
}

/** The content of a `data:` address; none for any other. */
function dataOf(uri: string): { bytes: Uint8Array; mimeType: string } | undefined {
  const match = /^data:([^;,]*)[^,]*;base64,/.exec(uri);
  return match ? { bytes: bytesOfBase64(uri.slice(match[0].length)), mimeType: match[1] ?? '' } : undefined;
}
