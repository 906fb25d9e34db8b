import type { MeshoptDecoder } from 'three/addons/libs/meshopt_decoder.module.js';

/** The decoder never recovers from running out of memory, and later models would fail too. */
const MAX_DECODED_BYTES = 256 * 1024 * 1024;

/**
 * Decodes meshopt geometry and animations on the main thread. The library's own module starts to compile as soon as it is
 * imported, so it is imported when a model first needs it.
 */
export const meshoptDecoder = {
  supported: true,
  async decodeGltfBufferAsync(...content: Parameters<typeof MeshoptDecoder.decodeGltfBufferAsync>) {
    const [count, stride] = content;
    if (!(count * stride <= MAX_DECODED_BYTES)) {
      throw new RangeError('The file has compressed data of more than 256 MiB');
    }
    const library = await import('three/addons/libs/meshopt_decoder.module.js');
    return library.MeshoptDecoder.decodeGltfBufferAsync(...content);
  },
} as typeof MeshoptDecoder;
