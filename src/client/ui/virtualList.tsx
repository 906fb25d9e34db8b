import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { clamp } from '#core/math.ts';

/** Rows rendered beyond each edge of the viewport. */
const OVERSCAN = 4;

interface VirtualListProps<Item> {
  /** The accessible name. */
  readonly label: string;
  readonly items: readonly Item[];
  /** Pixels; the same for every row. */
  readonly rowHeight: number;
  readonly keyOf: (item: Item) => string | number;
  /** The index of a row to scroll to when it changes, if it is out of view. */
  readonly revealed?: number;
  /** Shown instead of an empty list: what to do to fill it. */
  readonly empty: string;
  readonly children: (item: Item) => ComponentChildren;
}

/** A scrolling list that fills its parent's height and renders only the visible rows. */
export function VirtualList<Item>({
  label,
  items,
  rowHeight,
  keyOf,
  revealed = -1,
  empty,
  children,
}: VirtualListProps<Item>) {
  const element = useRef<HTMLElement>(null);
  const [scrollTop, setScrollTop] = useState(0);
  const [height, setHeight] = useState(0);
  useLayoutEffect(() => {
    const viewport = element.current;
    if (!viewport) return;
    setHeight(viewport.clientHeight);
    const observer = new ResizeObserver(() => setHeight(viewport.clientHeight));
    observer.observe(viewport);
    return () => observer.disconnect();
  }, []);

  useLayoutEffect(() => {
    const viewport = element.current;
    if (!viewport || revealed < 0) return;
    const top = revealed * rowHeight;
    viewport.scrollTop = clamp(viewport.scrollTop, top + rowHeight - viewport.clientHeight, top);
  }, [revealed, rowHeight]);

  const count = Math.ceil(height / rowHeight) + 2 * OVERSCAN;
  // The list may have shrunk since the last scroll event.
  const first = Math.max(0, Math.min(Math.floor(scrollTop / rowHeight) - OVERSCAN, items.length - count));
  return (
    <section
      ref={element}
      class="virtual-list"
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a scroll container must be reachable by keyboard.
      tabIndex={0}
      onScroll={(event) => setScrollTop(event.currentTarget.scrollTop)}
    >
      {items.length === 0 && <p>{empty}</p>}
      <ul style={{ height: `${items.length * rowHeight}px`, paddingTop: `${first * rowHeight}px` }}>
        {items.slice(first, first + count).map((item, n) => (
          <li
            key={keyOf(item)}
            style={{ height: `${rowHeight}px` }}
            aria-posinset={first + n + 1}
            aria-setsize={items.length}
          >
            {children(item)}
          </li>
        ))}
      </ul>
    </section>
  );
}
