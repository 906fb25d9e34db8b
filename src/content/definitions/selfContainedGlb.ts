import { fieldsOf, isRecord } from '#core/plainData.ts';

const HEADER_BYTES = 20;
export const MAX_GLB_BYTES = 40 * 1024 * 1024;
/** The GLB magic "glTF" and the first chunk's type "JSON". */
const GLB_MAGIC = 0x46546c67;
const JSON_CHUNK = 0x4e4f534a;

/** Raw glTF JSON; only its file references are validated. */
export interface GltfJson {
  readonly [member: string]: unknown;
}

/**
 * Returns the JSON of a glTF 2 GLB after checking that it is self-contained: an untrusted model must not make the
 * loader fetch other files or URLs. Throws on the first error.
 */
export function inspectSelfContainedGlb(buffer: unknown): GltfJson {
  const json = inspectGlb(buffer);
  if ([json.images, json.buffers].flat().some(hasExternalUri)) {
    throw new Error(
      'Use a self-contained GLB with embedded textures; external file/URL references are not supported',
    );
  }
  return json;
}

/** Returns the JSON of a complete glTF 2 GLB, which may refer to other files. Throws on the first error. */
export function inspectGlb(buffer: unknown): GltfJson {
  if (
    !(buffer instanceof ArrayBuffer) ||
    buffer.byteLength < HEADER_BYTES ||
    buffer.byteLength > MAX_GLB_BYTES
  ) {
    throw new Error('Choose a GLB up to 40 MiB');
  }
  const view = new DataView(buffer);
  const word = (offset: number): number => view.getUint32(offset, true);
  if (word(0) !== GLB_MAGIC || word(4) !== 2 || word(8) !== buffer.byteLength) {
    throw new Error('Choose a valid glTF 2 GLB');
  }
  const length = word(12);
  if (word(16) !== JSON_CHUNK || HEADER_BYTES + length > buffer.byteLength) {
    throw new Error('GLB JSON chunk is invalid');
  }
  const text = new TextDecoder().decode(new Uint8Array(buffer, HEADER_BYTES, length));
  const json: unknown = JSON.parse(text);
  const { images = [], buffers = [] } = fieldsOf(json);
  // The model loader would treat an object with numeric keys as an array.
  if (!isRecord(json) || !Array.isArray(images) || !Array.isArray(buffers)) {
    throw new Error('GLB JSON chunk is invalid');
  }
  return json;
}

const hasExternalUri = (entry: unknown): boolean =>
  isRecord(entry) && entry.uri !== undefined && !String(entry.uri).startsWith('data:');
