import { isRecord } from '#core/plainData.ts';

const SMALLEST = 20;
const LARGEST = 40 * 1024 * 1024;
/** "glTF" and "JSON", as a file begins and names its first chunk. */
const GLTF = 0x46546c67;
const JSON_CHUNK = 0x4e4f534a;

/** What a model's file describes, in the format's own form; nothing in it is checked beyond its files. */
export interface GltfJson {
  readonly [member: string]: unknown;
}

/**
 * The description in a binary glTF 2 file that brings all it needs: no loader may be sent to other files or
 * addresses by a model from outside. Throws the first problem.
 */
export function inspectSelfContainedGlb(buffer: unknown): GltfJson {
  if (!(buffer instanceof ArrayBuffer) || buffer.byteLength < SMALLEST || buffer.byteLength > LARGEST) {
    throw new Error('Choose a GLB up to 40 MiB');
  }
  const view = new DataView(buffer);
  const word = (offset: number): number => view.getUint32(offset, true);
  if (word(0) !== GLTF || word(4) !== 2 || word(8) !== buffer.byteLength) {
    throw new Error('Choose a valid glTF 2 GLB');
  }
  const length = word(12);
  if (word(16) !== JSON_CHUNK || SMALLEST + length > buffer.byteLength) {
    throw new Error('GLB JSON chunk is invalid');
  }
  const text = new TextDecoder().decode(new Uint8Array(buffer, SMALLEST, length));
  const json: unknown = JSON.parse(text);
  const { images = [], buffers = [] } = isRecord(json) ? json : {};
  // A record with numbered members would pass for a list with the model loader.
  if (!isRecord(json) || !Array.isArray(images) || !Array.isArray(buffers)) {
    throw new Error('GLB JSON chunk is invalid');
  }
  if (images.some(isOutside) || buffers.some(isOutside)) {
    throw new Error(
      'Use a self-contained GLB with embedded textures; external file/URL references are not supported',
    );
  }
  return json;
}

const isOutside = (entry: unknown): boolean =>
  isRecord(entry) && entry.uri !== undefined && !String(entry.uri).startsWith('data:');
