import type { BrowserEntry } from '#game/sandbox/catalog/spawnEntry.ts';
import { cachedThumbnail, drawThumbnail } from './thumbnailCache.ts';
import { placeholderPicture } from './thumbnailFallback.ts';
import { ContextLost, THUMBNAIL_SIZE } from './thumbnailStage.ts';

/** For how long a tile stays blank while the browser restores the graphics context. */
const RESTORE_MS = 3000;

/** The pictures of one content browser. Only tiles that scroll into view are rendered, one per animation frame. */
export class ContentThumbnails {
  /** Images that have come into view, oldest first. */
  readonly queue: HTMLImageElement[] = [];
  /** Whether `pump` is running. */
  pending = false;
  disposed = false;
  readonly #entries = new WeakMap<Element, BrowserEntry>();
  readonly #observer: IntersectionObserver;

  constructor(scroller: Element) {
    this.#observer = new IntersectionObserver((changes) => this.#enqueue(changes), { root: scroller });
  }

  /** A new image for the entry. Its source is set once the picture is ready; see `thumbnailFallback`. */
  image(entry: BrowserEntry): HTMLImageElement {
    const image = new Image(THUMBNAIL_SIZE.width, THUMBNAIL_SIZE.height);
    image.alt = entry.label;
    const ready = entry.preview || cachedThumbnail(entry.id);
    if (ready) image.src = ready;
    else {
      this.#entries.set(image, entry);
      this.#observer.observe(image);
    }
    return image;
  }

  /** Stops waiting for an image whose tile is removed. */
  forget(image: HTMLImageElement): void {
    this.#observer.unobserve(image);
  }

  /** Drops the pending work of all images. */
  reset(): void {
    this.queue.length = 0;
    this.#observer.disconnect();
  }

  async pump(): Promise<void> {
    if (this.pending) return;
    this.pending = true;
    for (let image = this.queue.shift(); image && !this.disposed; image = this.queue.shift()) {
      const entry = this.#entries.get(image);
      if (!entry || !image.isConnected) continue;
      await this.#draw(image, entry);
      await new Promise(requestAnimationFrame);
    }
    this.pending = false;
  }

  dispose(): void {
    this.disposed = true;
    this.reset();
  }

  /** Resolves when the picture is rendered; the image shows it a little later. */
  #draw(image: HTMLImageElement, entry: BrowserEntry): Promise<unknown> {
    const rendering = drawThumbnail(entry);
    rendering
      .then(({ picture }) => picture)
      .then(
        (picture) => {
          if (this.disposed || !image.isConnected) return;
          image.alt = entry.label;
          image.src = picture;
        },
        (failure: unknown) => {
          if (failure instanceof ContextLost) void this.#drawAgain(image, entry, failure);
          else showUnavailable(image, entry);
        },
      );
    return Promise.allSettled([rendering]);
  }

  async #drawAgain(image: HTMLImageElement, entry: BrowserEntry, { restored }: ContextLost): Promise<void> {
    const timer = setTimeout(showUnavailable, RESTORE_MS, image, entry);
    await restored;
    clearTimeout(timer);
    if (!this.disposed && image.isConnected) this.#observer.observe(image);
  }

  #enqueue(changes: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of changes) {
      if (!isIntersecting) continue;
      this.#observer.unobserve(target);
      this.queue.push(target as HTMLImageElement);
    }
    void this.pump();
  }
}

function showUnavailable(image: HTMLImageElement, { label }: BrowserEntry): void {
  image.alt = `${label} (preview unavailable)`;
  image.src = placeholderPicture(label);
}
