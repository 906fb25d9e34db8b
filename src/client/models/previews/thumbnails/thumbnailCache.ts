// The window's thumbnails, shared by all its content browsers.
import type { BrowserEntry } from '#game/sandbox/catalog/spawnEntry.ts';
import { buildThumbnailModel } from './thumbnailModels.ts';
import { ThumbnailStage } from './thumbnailStage.ts';

const MAX_PICTURES = 256;

/** PNG data URLs by entry id, oldest first. */
const pictures = new Map<string, string>();
let stage: ThumbnailStage | undefined;

export const cachedThumbnail = (id: string): string | undefined => pictures.get(id);

/** Resolves to the entry's picture; renders it unless it is cached. */
export async function drawThumbnail(entry: BrowserEntry): Promise<string> {
  const cached = pictures.get(entry.id);
  if (cached) return cached;
  // Before the model is loaded, which may need the renderer's texture formats.
  stage ??= new ThumbnailStage();
  const model = await buildThumbnailModel(entry);
  try {
    const picture = await stage.draw(model.root);
    pictures.set(entry.id, picture);
    const [oldest = ''] = pictures.keys();
    if (pictures.size > MAX_PICTURES) pictures.delete(oldest);
    return picture;
  } finally {
    model.dispose();
  }
}
