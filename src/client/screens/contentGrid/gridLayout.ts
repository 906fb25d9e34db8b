// The geometry of a virtualised grid of tiles in groups. All lengths are CSS pixels.

export interface GridMetrics {
  readonly minTileWidth: number;
  readonly tileHeight: number;
  readonly headingHeight: number;
  readonly gap: number;
}

export interface Viewport {
  readonly width: number;
  readonly height: number;
  readonly scrollTop: number;
}

interface GroupLayout {
  /** Including the heading. */
  readonly height: number;
  /** The range of tiles to render; `end` is exclusive. */
  readonly start: number;
  readonly end: number;
  /** The height of the rows before `start`. */
  readonly offset: number;
}

/** Rows rendered beyond each edge of the viewport, so that keyboard focus can move on to them. */
const OVERSCAN_ROWS = 1;

/** Lays out groups with these tile counts, one below the other. */
export function gridLayout(
  counts: readonly number[],
  { minTileWidth, tileHeight, headingHeight, gap }: GridMetrics,
  { width, height, scrollTop }: Viewport,
): { columns: number; groups: GroupLayout[] } {
  const columns = Math.max(1, Math.floor((width + gap) / (minTileWidth + gap)));
  const pitch = tileHeight + gap;
  let top = 0;
  const groups = counts.map((count): GroupLayout => {
    const rows = Math.ceil(count / columns);
    const rowAt = (y: number): number => (y - top - headingHeight) / pitch;
    const within = (row: number): number => Math.min(rows, Math.max(0, row));
    const firstRow = within(Math.floor(rowAt(scrollTop)) - OVERSCAN_ROWS);
    const endRow = within(Math.ceil(rowAt(scrollTop + height)) + OVERSCAN_ROWS);
    const groupHeight = headingHeight + rows * pitch;
    top += groupHeight;
    return {
      height: groupHeight,
      start: firstRow * columns,
      end: endRow * columns,
      offset: firstRow * pitch,
    };
  });
  return { columns, groups };
}
