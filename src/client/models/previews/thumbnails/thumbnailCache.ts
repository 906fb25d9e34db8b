// The window's thumbnails, shared by all its content browsers.
import type { BrowserEntry } from '#game/sandbox/catalog/spawnEntry.ts';
import { buildThumbnailModel } from './thumbnailModels.ts';
import { type RenderedThumbnail, ThumbnailStage } from './thumbnailStage.ts';

const MAX_PICTURES = 256;

/** PNG data URLs by entry id, oldest first. */
const pictures = new Map<string, string>();
let stage: ThumbnailStage | undefined;

export const cachedThumbnail = (id: string): string | undefined => pictures.get(id);

/** Renders the entry's picture, unless it is cached. */
export async function drawThumbnail(entry: BrowserEntry): Promise<RenderedThumbnail> {
  const cached = pictures.get(entry.id);
  if (cached) return { picture: Promise.resolve(cached) };
  // Before the model is loaded, which may need the renderer's texture formats.
  if (!stage) {
    // Creating a graphics context takes a frame of its own.
    await new Promise(requestAnimationFrame);
    stage ??= new ThumbnailStage();
    await new Promise(requestAnimationFrame);
  }
  const model = await buildThumbnailModel(entry);
  try {
    const { picture } = await stage.draw(model.root);
    return { picture: picture.then((url) => remember(entry.id, url)) };
  } finally {
    model.dispose();
  }
}

function remember(id: string, picture: string): string {
  pictures.set(id, picture);
  const [oldest = ''] = pictures.keys();
  if (pictures.size > MAX_PICTURES) pictures.delete(oldest);
  return picture;
}
