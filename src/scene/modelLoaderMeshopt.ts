import type { MeshoptDecoder } from 'three/addons/libs/meshopt_decoder.module.js';

/**
 * Decodes meshopt geometry and animations on the main thread. The library's own module starts to compile as soon as it is
 * imported, so it is imported when a model first needs it.
 */
export const meshoptDecoder = {
  supported: true,
  async decodeGltfBufferAsync(...content: Parameters<typeof MeshoptDecoder.decodeGltfBufferAsync>) {
    const library = await import('three/addons/libs/meshopt_decoder.module.js');
    return library.MeshoptDecoder.decodeGltfBufferAsync(...content);
  },
} as typeof MeshoptDecoder;
