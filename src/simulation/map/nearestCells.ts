/** For every cell of a grid the cell that it spread from, −1 where nothing spread, and the distance in cells. */
export interface NearestCells {
  source: Int32Array;
  distance: Float64Array;
}

export const UNREACHED = 1e9;

/** Spreads from the source cells to their eight neighbours and on, in rings. */
export function nearestCells(w: number, h: number, isSource: (cell: number) => boolean): NearestCells {
  // A border of reached cells saves the spread from asking where the grid ends.
  const wide = w + 2;
  const from = new Int32Array(wide * (h + 2)).fill(0);
  const queue = new Int32Array(w * h);
  let end = 0;
  for (let j = 0; j < h; j++) {
    for (let i = 0; i < w; i++) {
      const cell = (j + 1) * wide + i + 1;
      if (isSource(j * w + i)) {
        from[cell] = cell;
        queue[end++] = cell;
      } else from[cell] = -1;
    }
  }
  for (let next = 0; next < end; next++) {
    const cell = queue[next] ?? 0;
    const origin = from[cell] ?? 0;
    for (let row = cell - wide; row <= cell + wide; row += wide) {
      for (let near = row - 1; near <= row + 1; near++) {
        if (from[near] !== -1) continue;
        from[near] = origin;
        queue[end++] = near;
      }
    }
  }

  const source = new Int32Array(w * h).fill(-1);
  const distance = new Float64Array(w * h).fill(UNREACHED);
  for (let j = 0; j < h; j++) {
    for (let i = 0; i < w; i++) {
      const origin = from[(j + 1) * wide + i + 1] ?? -1;
      if (origin === -1) continue;
      const column = origin % wide;
      const row = (origin - column) / wide;
      const across = i + 1 - column;
      const down = j + 1 - row;
      source[j * w + i] = (row - 1) * w + column - 1;
      distance[j * w + i] = Math.sqrt(across * across + down * down);
    }
  }
  return { source, distance };
}
