import { assert } from '#core/checks.ts';
import { LIGHT_UNITS } from '#scene/light.ts';
import {
  DirectionalLight,
  HemisphereLight,
  type Object3D,
  PerspectiveCamera,
  prepareModelLoading,
  Scene,
  WebGLRenderer,
} from '#scene/three.ts';
import { frameModel } from './frameModel.ts';
import { readCanvas } from './readCanvas.ts';

/** Pixels. */
export const THUMBNAIL_SIZE = Object.freeze({ width: 160, height: 120 });
const FOV_DEGREES = 35;

export interface RenderedThumbnail {
  /** A PNG data URL. It arrives when the GPU has caught up, which may be frames later. */
  readonly picture: Promise<string>;
}

/** The browser has taken the graphics context away. It usually restores it, but may take long or never do so. */
export class ContextLost extends Error {
  readonly restored: Promise<unknown>;

  constructor(restored: Promise<unknown>) {
    super('The graphics context was lost');
    this.restored = restored;
  }
}

/** An off-screen renderer that frames and lights every model alike. */
export class ThumbnailStage {
  readonly #renderer = new WebGLRenderer({ antialias: true, alpha: true, preserveDrawingBuffer: true });
  readonly #scene = new Scene();
  readonly #camera = new PerspectiveCamera(FOV_DEGREES, THUMBNAIL_SIZE.width / THUMBNAIL_SIZE.height);
  /** Kept in main memory, so that encoding doesn't wait for the GPU. */
  readonly #encoder = Object.assign(document.createElement('canvas'), THUMBNAIL_SIZE).getContext('2d', {
    willReadFrequently: true,
  });

  #losses = 0;
  /** Resolves once the browser has restored the graphics context. */
  #restored: Promise<unknown> = Promise.resolve();

  constructor() {
    const { domElement: canvas } = this.#renderer;
    canvas.addEventListener('webglcontextlost', () => {
      this.#losses++;
      this.#restored = new Promise((resolve) =>
        canvas.addEventListener('webglcontextrestored', resolve, { once: true }),
      );
    });
    // The check waits for the GPU.
    this.#renderer.debug.checkShaderErrors = false;
    this.#renderer.setSize(THUMBNAIL_SIZE.width, THUMBNAIL_SIZE.height, false);
    this.#renderer.setClearColor(0x000000, 0);
    prepareModelLoading(this.#renderer);
    const sun = new DirectionalLight(0xffffff, 0.9 * LIGHT_UNITS);
    sun.position.set(3, 5, 4);
    this.#scene.add(new HemisphereLight(0xffffff, 0x506080, LIGHT_UNITS), sun);
  }

  #assertContext(losses = this.#losses): void {
    // After a loss and a restoration, what was drawn before is gone.
    const isLost = losses !== this.#losses || this.#renderer.getContext().isContextLost();
    if (isLost) throw new ContextLost(this.#restored);
  }

  /** Resolves once the model is no longer needed. Calls may overlap: the scene holds a model only while it is being drawn. */
  async draw(model: Object3D): Promise<RenderedThumbnail> {
    const renderer = this.#renderer;
    this.#assertContext();
    const losses = this.#losses;
    await renderer.compileAsync(model, this.#camera, this.#scene);
    // Keeps shader programs when their materials are disposed; the next picture would compile them again.
    for (const program of renderer.info.programs ?? []) program.usedTimes = Infinity;
    frameModel(this.#camera, model);
    this.#scene.add(model);
    try {
      renderer.render(this.#scene, this.#camera);
    } finally {
      this.#scene.remove(model);
    }
    const picture = readCanvas(renderer).then((pixels) => {
      this.#assertContext(losses);
      return this.#encode(pixels);
    });
    return { picture };
  }

  #encode(pixels: ImageData): string {
    assert(this.#encoder, 'The browser has no 2D canvas');
    this.#encoder.putImageData(pixels, 0, 0);
    return this.#encoder.canvas.toDataURL('image/png');
  }
}
