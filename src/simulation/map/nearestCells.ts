export const UNREACHED = 1e9;

/**
 * The nearest source of every cell of a grid, spread from the sources to their eight neighbours and on, in
 * square rings. At most 32,767 cells across and down.
 */
export class NearestCells {
  readonly #wide: number;
  /** Row and column of each cell's source in one number, −1 without one; a ring of cells more on every side. */
  readonly #sources: Int32Array;

  /** Spreads over at most `reach` rings. */
  constructor(w: number, h: number, isSource: (cell: number) => boolean, reach = Infinity) {
    const wide = w + 2;
    // The outer ring counts as reached, which saves the spread from asking where the grid ends.
    const sources = new Int32Array(wide * (h + 2));
    for (let j = 0; j < h; j++) {
      for (let i = 0; i < w; i++) sources[(j + 1) * wide + i + 1] = isSource(j * w + i) ? (j << 16) | i : -1;
    }
    const queue = new Int32Array(w * h);
    let end = 0;
    for (let j = 1; j <= h; j++) {
      for (let cell = j * wide + 1; cell <= j * wide + w; cell++) {
        // Sources among sources have nowhere to spread to.
        if (sources[cell] !== -1 && hasFreeNeighbour(sources, cell, wide)) queue[end++] = cell;
      }
    }
    let next = 0;
    for (let ring = 0; ring < reach && next < end; ring++) {
      for (const last = end; next < last; next++) {
        const cell = queue[next] ?? 0;
        const source = sources[cell] ?? 0;
        for (let row = cell - wide; row <= cell + wide; row += wide) {
          for (let near = row - 1; near <= row + 1; near++) {
            if (sources[near] !== -1) continue;
            sources[near] = source;
            queue[end++] = near;
          }
        }
      }
    }
    this.#wide = wide;
    this.#sources = sources;
  }

  /** The number of the cell's source, counted row by row; −1 where nothing spread. */
  sourceOf(i: number, j: number): number {
    const source = this.#sources[(j + 1) * this.#wide + i + 1] ?? -1;
    return source === -1 ? -1 : (source >> 16) * (this.#wide - 2) + (source & 0xffff);
  }

  /** Cells in a straight line to that source. */
  distanceOf(i: number, j: number): number {
    const source = this.#sources[(j + 1) * this.#wide + i + 1] ?? -1;
    if (source === -1) return UNREACHED;
    const across = i - (source & 0xffff);
    const down = j - (source >> 16);
    return Math.sqrt(across * across + down * down);
  }
}

const hasFreeNeighbour = (sources: Int32Array, cell: number, wide: number): boolean =>
  sources[cell - 1] === -1 ||
  sources[cell + 1] === -1 ||
  sources[cell - wide - 1] === -1 ||
  sources[cell - wide] === -1 ||
  sources[cell - wide + 1] === -1 ||
  sources[cell + wide - 1] === -1 ||
  sources[cell + wide] === -1 ||
  sources[cell + wide + 1] === -1;
