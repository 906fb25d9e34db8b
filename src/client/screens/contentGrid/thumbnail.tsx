/*
 * Puts an image element made outside Preact into a span once the span is mounted, and passes it to
 * forget when the entry's id or the thumbnail source changes, or when the component unmounts.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import type { ContentThumbnails } from '#client/models/previews/thumbnails/contentThumbnails.ts';
import { thumbnailFallback } from '#client/models/previews/thumbnails/thumbnailFallback.ts';
import type { BrowserEntry } from '#game/sandbox/catalog/spawnEntry.ts';

interface Props {
  readonly entry: BrowserEntry;
  readonly thumbnails: ContentThumbnails;
}

/** An entry's picture. It is hidden from screen readers, since its tile shows the same label. */
export function Thumbnail({ entry, thumbnails }: Props) {
  const host = useRef<HTMLSpanElement>(null);
  // The effect is keyed by the id, so a new entry object with the same id keeps its image.
  useLayoutEffect(() => {
    const image = thumbnailFallback(thumbnails.image(entry), entry);
    host.current?.replaceChildren(image);
    return () => thumbnails.forget(image);
  }, [entry.id, thumbnails]);
  return <span ref={host} class="thumbnail" aria-hidden="true" />;
}
