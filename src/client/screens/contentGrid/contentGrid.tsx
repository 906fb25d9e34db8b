import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { ContentThumbnails } from '#client/models/previews/thumbnails/contentThumbnails.ts';
import { thumbnailFallback } from '#client/models/previews/thumbnails/thumbnailFallback.ts';
import { sameData } from '#core/plainData.ts';
import type { BrowserEntry } from '#game/sandbox/catalog/spawnEntry.ts';
import { categoryOf, packOf } from '#game/sandbox/catalog/spawnFilters.ts';
import { type GridMetrics, gridLayout, type Viewport } from './gridLayout.ts';

export interface EntryGroup<Entry> {
  readonly id: string;
  readonly heading: string;
  readonly entries: readonly Entry[];
}

interface ContentGridProps<Entry> {
  /** The accessible name. */
  readonly label: string;
  readonly groups: readonly EntryGroup<Entry>[];
  readonly metrics: GridMetrics;
  /** Shown when there are no groups. */
  readonly empty: string;
  /** The id of the pressed tile. */
  readonly selected: string | undefined;
  readonly onChoose: (entry: Entry) => void;
  readonly tooltip: (entry: Entry) => string;
  /** Identifies the filter; the grid scrolls to the top when it changes. */
  readonly filterKey: string;
  readonly hidden?: boolean;
  /** A tile's text, below its picture. */
  readonly children: (entry: Entry) => ComponentChildren;
}

/** A scrolling grid of content tiles with thumbnails, grouped by pack. Only the rows in view are rendered. */
export function ContentGrid<Entry extends BrowserEntry>(props: ContentGridProps<Entry>) {
  const { label, groups, metrics, empty, filterKey, hidden } = props;
  const scroller = useRef<HTMLElement>(null);
  const [thumbnails, setThumbnails] = useState<ContentThumbnails>();
  const [viewport, setViewport] = useState<Viewport>();

  function measure(): void {
    const { clientWidth: width = 0, clientHeight: height = 0, scrollTop = 0 } = scroller.current ?? {};
    const next = { width, height, scrollTop };
    // A hidden grid keeps its layout, and so its scroll position.
    if (width > 0) setViewport((known) => (sameData(known, next) ? known : next));
  }
  useLayoutEffect(() => {
    if (!scroller.current) return;
    const pictures = new ContentThumbnails(scroller.current);
    setThumbnails(pictures);
    const observer = new ResizeObserver(measure);
    observer.observe(scroller.current);
    return () => {
      observer.disconnect();
      pictures.dispose();
    };
  }, []);
  // A hidden element can't be scrolled, so the reset waits until the grid shows.
  const scrolledFilter = useRef(filterKey);
  useLayoutEffect(() => {
    const isFiltered = scrolledFilter.current !== filterKey;
    // Measuring forces a layout of the whole page; scrolling and resizing are observed anyway.
    if (viewport && !isFiltered) return;
    if (isFiltered && scroller.current?.clientWidth) {
      scrolledFilter.current = filterKey;
      scroller.current.scrollTop = 0;
    }
    measure();
  });

  const counts = groups.map(({ entries }) => entries.length);
  const layout = viewport && gridLayout(counts, metrics, viewport);
  return (
    <section
      ref={scroller}
      class="content-grid"
      aria-label={label}
      hidden={hidden}
      style={{
        '--columns': String(layout?.columns ?? 1),
        '--tile-height': `${metrics.tileHeight}px`,
        '--heading-height': `${metrics.headingHeight}px`,
        '--tile-gap': `${metrics.gap}px`,
      }}
      onScroll={measure}
    >
      {groups.length === 0 && <p>{empty}</p>}
      {thumbnails &&
        layout?.groups.map(({ height, start, end, offset }, index) => {
          const { id, heading, entries = [] } = groups[index] ?? {};
          return (
            <div key={id} style={{ height: `${height}px` }}>
              <h2>{heading}</h2>
              <div class="content-tiles" style={{ paddingTop: `${offset}px` }}>
                {entries.slice(start, end).map((entry) => (
                  <button key={entry.id} type="button" {...tileAttributes(entry, props)}>
                    <Thumbnail entry={entry} thumbnails={thumbnails} />
                    {props.children(entry)}
                  </button>
                ))}
              </div>
            </div>
          );
        })}
    </section>
  );
}

const tileAttributes = <Entry extends BrowserEntry>(
  entry: Entry,
  { selected, tooltip, onChoose }: ContentGridProps<Entry>,
) => ({
  title: tooltip(entry),
  'aria-pressed': entry.id === selected,
  'data-entry': entry.id,
  'data-source': packOf(entry),
  'data-entry-category': categoryOf(entry),
  onClick: () => onChoose(entry),
});

interface ThumbnailProps {
  readonly entry: BrowserEntry;
  readonly thumbnails: ContentThumbnails;
}

/** An entry's picture. It is hidden from screen readers, since its tile shows the same label. */
function Thumbnail({ entry, thumbnails }: ThumbnailProps) {
  const host = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const image = thumbnailFallback(thumbnails.image(entry), entry);
    host.current?.replaceChildren(image);
    return () => thumbnails.forget(image);
  }, [entry.id, thumbnails]);
  return <span ref={host} class="thumbnail" aria-hidden="true" />;
}
