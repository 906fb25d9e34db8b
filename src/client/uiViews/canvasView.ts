import { number, resolveTree } from '#content/definitions/ui/uiResolution.ts';
import type { UITree } from '#content/definitions/ui/uiTree.ts';
import { clamp } from '#core/math.ts';
import type { UICanvasOptions, UIView, UIViewOptions } from '#game/presentation/uiViews.ts';
import { CanvasTexture, LinearFilter, SRGBColorSpace } from '#scene/three.ts';
import { type HitRegion, paintNode } from './paintNode.ts';

const BACKGROUND = '#17222c';
const MARGIN_PX = 12;

const side = (pixels: unknown): number => clamp(number(pixels) || 512, 64, 2048);

/** Paints a component tree into a texture. Every update repaints and uploads it, so update it only on change. */
export class CanvasView implements UIView {
  readonly canvas = document.createElement('canvas');
  readonly texture: CanvasTexture;
  disposed = false;
  readonly #tree: UITree;
  readonly #options: UIViewOptions;
  readonly #images = new Map<string, HTMLImageElement>();
  #regions: HitRegion[] = [];
  #state: object | undefined;

  constructor(tree: UITree, options: UICanvasOptions = {}) {
    this.#tree = tree;
    this.#options = options;
    this.canvas.width = side(options.width);
    this.canvas.height = side(options.height);
    this.texture = new CanvasTexture(this.canvas);
    Object.assign(this.texture, {
      minFilter: LinearFilter,
      generateMipmaps: false,
      colorSpace: SRGBColorSpace,
    });
  }

  update(state?: object): void {
    const context = this.canvas.getContext('2d');
    if (this.disposed || !context) return;
    this.#regions = [];
    const root = resolveTree(this.#tree, state);
    this.#state = state;
    const { width, height } = this.canvas;
    context.fillStyle = BACKGROUND;
    context.fillRect(0, 0, width, height);
    const painter = { context, regions: this.#regions, image: (src: string) => this.#image(src) };
    paintNode(painter, root, MARGIN_PX, MARGIN_PX, width - 2 * MARGIN_PX);
    this.texture.needsUpdate = true;
  }

  /** Clicks at texture coordinates, where v grows upwards. Returns whether a button sent its action. */
  activate(u: number, v: number): boolean {
    const [px, py] = [u * this.canvas.width, (1 - v) * this.canvas.height];
    const hit = this.#regions.find(
      ({ x, y, width, height }) => px >= x && px <= x + width && py >= y && py <= y + height,
    );
    if (hit) this.#options.onAction?.(hit.action);
    return hit !== undefined;
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.#images.clear();
    this.#regions = [];
    this.texture.dispose();
  }

  #image(src: string): HTMLImageElement {
    let image = this.#images.get(src);
    if (!image) {
      image = Object.assign(new Image(), {
        crossOrigin: 'anonymous',
        onload: () => this.update(this.#state),
        src,
      });
      this.#images.set(src, image);
    }
    return image;
  }
}
