import { describe, expect, it } from 'vitest';
import { inspectSelfContainedGlb } from './selfContainedGlb.ts';

const MIB = 1024 * 1024;

/** Wraps JSON in a GLB file, optionally overriding header words and the total size. */
function glb(json: unknown, words: Record<number, number> = {}, size?: number): ArrayBuffer {
  const text = new TextEncoder().encode(typeof json === 'string' ? json : JSON.stringify(json));
  const buffer = new ArrayBuffer(size ?? 20 + text.length);
  const header = { 0: 0x46546c67, 4: 2, 8: buffer.byteLength, 12: text.length, 16: 0x4e4f534a, ...words };
  const view = new DataView(buffer);
  for (const [offset, word] of Object.entries(header)) view.setUint32(Number(offset), word, true);
  new Uint8Array(buffer).set(text, 20);
  return buffer;
}

describe('a self-contained model', () => {
  const size = 'Choose a GLB up to 40 MiB';
  const header = 'Choose a valid glTF 2 GLB';
  const chunk = 'GLB JSON chunk is invalid';
  const outside =
    'Use a self-contained GLB with embedded textures; external file/URL references are not supported';

  it.each([
    ['a short file', new ArrayBuffer(19), size],
    ['a file too large', glb({}, {}, 40 * MIB + 1), size],
    ['a view of a file', new Uint8Array(glb({})), size],
    ['another format', glb({}, { 0: 1 }), header],
    ['version 1', glb({}, { 4: 1 }), header],
    ['a wrong length', glb({}, { 8: 23 }), header],
    ['a binary chunk first', glb({}, { 16: 0x004e4942 }), chunk],
    ['a chunk past the end', glb({}, { 12: 3 }), chunk],
    ['a chunk of 4 GiB', glb({}, { 12: 0xffffffff }), chunk],
    ['no record', glb([]), chunk],
    ['images in disguise', glb({ images: { 0: { uri: 'https://a/b.png' } } }), chunk],
    ['an image file', glb({ images: [{ bufferView: 0 }, { uri: 'skin.png' }] }), outside],
    ['a buffer elsewhere', glb({ buffers: [{ uri: 'https://a/b.bin' }] }), outside],
  ])('is not %s', (_, buffer, problem) => {
    expect(() => inspectSelfContainedGlb(buffer)).toThrow(new Error(problem));
  });

  it('propagates JSON parse errors', () => {
    expect(() => inspectSelfContainedGlb(glb('{"images":'))).toThrow(SyntaxError);
  });

  it.each([
    { asset: { version: '2.0' } },
    { images: [{ bufferView: 1 }, { uri: 'data:image/png;base64,AA==' }], buffers: [{ byteLength: 4 }] },
  ])('returns its JSON: %j', (json) => {
    expect(inspectSelfContainedGlb(glb(json))).toEqual(json);
  });

  it('may have exactly 40 MiB', () => {
    expect(inspectSelfContainedGlb(glb({ nodes: [] }, {}, 40 * MIB))).toEqual({ nodes: [] });
  });
});
