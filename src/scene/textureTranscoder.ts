import { KTX2Loader } from 'three/addons/loaders/KTX2Loader.js';

/**
 * Transcodes KTX2 textures in our own workers. The library builds its worker from source text, and its decoder uses
 * eval; the Content Security Policy allows neither.
 */
export class TextureTranscoder extends KTX2Loader {
  override async init(): Promise<void> {
    this.workerPool.setWorkerCreator(() => {
      const worker = new Worker(new URL('./textureDecoder.ts', import.meta.url), { type: 'module' });
      // A worker that can't start would keep its models waiting for ever.
      worker.addEventListener('error', () => {
        const data = { type: 'error', error: new Error('Compressed textures cannot be unpacked'), data: {} };
        worker.dispatchEvent(new MessageEvent('message', { data }));
      });
      worker.postMessage({ type: 'init', config: this.workerConfig });
      return worker;
    });
  }
}
