// The stored format of triangle meshes and their textures and materials.
import { isColor } from '#core/checks.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';

/** A triangle soup in local coordinates of about one unit, which the object's `size` scales. */
export interface MeshGeometry {
  /** Three vertices (x, y, z) per triangle; each coordinate is within ±0.501. */
  readonly positions: readonly number[];
  /** One (u, v) pair per vertex. */
  readonly uv?: readonly number[];
  /** Contiguous vertex ranges with one material each. */
  readonly groups?: readonly { readonly start: number; readonly count: number; readonly material: string }[];
}

export interface MapMaterial {
  /** 0xRRGGBB. */
  readonly color: number;
  /** The id of one of the map's images. */
  readonly texture?: string;
  readonly opacity?: number;
  readonly alphaTest?: number;
  readonly roughness?: number;
  /** The kind of stock texture that substitutes for an imported one ("wood"). */
  readonly replacement?: string;
}

/** A PNG of at most 2048 × 2048 pixels in base64. */
export interface EmbeddedImage {
  readonly mime: 'image/png';
  readonly data: string;
}

export const MAX_TRIANGLES = 180_000;
export const MAX_MATERIALS = 1024;
export const MAX_IMAGES = 128;
const MAX_IMAGE_BASE64_LENGTH = 12 * 1024 * 1024;
export const MAX_TOTAL_BASE64_LENGTH = 32 * 1024 * 1024;
const MAX_PIXELS = 2048;

/** The triangles of an object's geometry, which need not be valid yet. */
export const trianglesOf = (object: { readonly geometry?: MeshGeometry } | undefined): number =>
  (object?.geometry?.positions?.length ?? 0) / 9;

const listWithin = (value: unknown, limit: number): boolean => {
  if (!Array.isArray(value)) return false;
  // Written so that NaN fails too.
  for (const entry of value) if (typeof entry !== 'number' || !(Math.abs(entry) <= limit)) return false;
  return true;
};

export function validateMeshGeometry(geometry: unknown): asserts geometry is MeshGeometry {
  const { positions, uv, groups } = fieldsOf(geometry);
  if (
    !Array.isArray(positions) ||
    positions.length === 0 ||
    positions.length % 9 !== 0 ||
    positions.length > MAX_TRIANGLES * 9 ||
    !listWithin(positions, 0.501)
  ) {
    throw new Error('Invalid normalized static mesh triangles');
  }
  const vertexCount = positions.length / 3;
  if (
    uv !== undefined &&
    !(Array.isArray(uv) && uv.length === vertexCount * 2 && listWithin(uv, 10_000_000))
  ) {
    throw new Error('Invalid mesh UV coordinates');
  }
  if (groups === undefined) return;
  if (!Array.isArray(groups) || groups.length > vertexCount / 3)
    throw new Error('Invalid mesh material groups');
  let end = 0;
  for (const group of groups) {
    if (
      !isRecord(group) ||
      group.start !== end ||
      typeof group.count !== 'number' ||
      !Number.isInteger(group.count) ||
      group.count <= 0 ||
      group.count % 3 !== 0 ||
      typeof group.material !== 'string' ||
      group.material.length === 0 ||
      group.material.length > 1024
    ) {
      throw new Error('Invalid mesh material group');
    }
    end += group.count;
  }
  if (end !== vertexCount) throw new Error('Mesh groups must cover all triangles');
}

/** The parts of a map's data that material validation reads. */
interface MaterialTables {
  readonly materials?: unknown;
  readonly images?: unknown;
  readonly objects?: unknown;
}

export function validateMeshMaterials(data: MaterialTables): void {
  const { materials, images } = data;
  const isTable = (value: unknown) => value === undefined || isRecord(value);
  if (
    !isTable(materials) ||
    !isTable(images) ||
    Object.keys(materials ?? {}).length > MAX_MATERIALS ||
    Object.keys(images ?? {}).length > MAX_IMAGES
  ) {
    throw new Error('Too many/invalid map materials');
  }
  let total = 0;
  for (const [id, image] of Object.entries(images ?? {})) total = checkImage(id, image, total);
  for (const [id, material] of Object.entries(materials ?? {})) checkMaterial(id, material, images ?? {});
  if (materials === undefined || !Array.isArray(data.objects)) return;
  for (const object of data.objects) {
    if (!namesKnownMaterials(object?.geometry, materials))
      throw new Error('Mesh references missing map material');
  }
}

/** Whether every group of a geometry references a material in the table. */
export function namesKnownMaterials(geometry: unknown, materials: object): boolean {
  const groups = isRecord(geometry) && Array.isArray(geometry.groups) ? geometry.groups : [];
  return groups.every((group) => Object.hasOwn(materials, group?.material));
}

function checkImage(id: string, image: unknown, total: number): number {
  const data = isRecord(image) && image.mime === 'image/png' ? image.data : undefined;
  if (
    !/^[\w.-]{1,128}$/.test(id) ||
    typeof data !== 'string' ||
    data.length > MAX_IMAGE_BASE64_LENGTH ||
    !isBase64(data)
  ) {
    throw new Error('Invalid embedded PNG image');
  }
  const sum = total + data.length;
  if (sum > MAX_TOTAL_BASE64_LENGTH) throw new Error('Map images exceed 32 MiB base64');
  const head = Uint8Array.from(atob(data.slice(0, 64)), (char) => char.charCodeAt(0));
  if (head.length < 24 || head[0] !== 137 || head[1] !== 80 || head[2] !== 78 || head[3] !== 71) {
    throw new Error('Invalid PNG header');
  }
  const view = new DataView(head.buffer);
  for (const pixels of [view.getUint32(16), view.getUint32(20)]) {
    if (pixels === 0 || pixels > MAX_PIXELS) throw new Error('PNG dimensions exceed 2048');
  }
  return sum;
}

/** Standard single-line base64. Searches for invalid characters, which avoids backtracking on long strings. */
const isBase64 = (text: string): boolean =>
  text.length % 4 === 0 &&
  !/[^A-Za-z0-9+/]/.test(text.endsWith('==') ? text.slice(0, -2) : text.replace(/=$/, ''));

function checkMaterial(id: string, material: unknown, images: object): void {
  if (
    id.length > 1024 ||
    !isRecord(material) ||
    !isColor(material.color) ||
    !(
      material.texture === undefined ||
      (typeof material.texture === 'string' && Object.hasOwn(images, material.texture))
    )
  ) {
    throw new Error('Invalid map material reference');
  }
  for (const value of [material.opacity, material.alphaTest, material.roughness]) {
    if (value !== undefined && !(typeof value === 'number' && value >= 0 && value <= 1)) {
      throw new Error('Invalid map material scalar');
    }
  }
}
