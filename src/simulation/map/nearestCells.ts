/** The distance of a cell that has no source. */
const UNREACHED = 1e9;

/**
 * The approximately nearest source of every grid cell, by multi-source breadth-first search over eight neighbours. At
 * most 32,767 cells per side.
 */
export class NearestCells {
  readonly #stride: number;
  /** Each cell's source as packed row and column, or −1; padded by one cell on every side. */
  readonly #sources: Int32Array;

  /** Searches at most `reach` rings of cells from the sources. */
  constructor(w: number, h: number, isSource: (cell: number) => boolean, reach = Infinity) {
    const stride = w + 2;
    // The padding counts as visited, which avoids bounds checks.
    const sources = new Int32Array(stride * (h + 2));
    for (let j = 0; j < h; j++) {
      for (let i = 0; i < w; i++)
        sources[(j + 1) * stride + i + 1] = isSource(j * w + i) ? (j << 16) | i : -1;
    }
    const queue = new Int32Array(w * h);
    let end = 0;
    for (let j = 1; j <= h; j++) {
      for (let cell = j * stride + 1; cell <= j * stride + w; cell++) {
        // Only sources with an unvisited neighbour need to be queued.
        if (sources[cell] !== -1 && hasFreeNeighbour(sources, cell, stride)) queue[end++] = cell;
      }
    }
    let next = 0;
    for (let ring = 0; ring < reach && next < end; ring++) {
      for (const last = end; next < last; next++) {
        const cell = queue[next] ?? 0;
        const source = sources[cell] ?? 0;
        for (let row = cell - stride; row <= cell + stride; row += stride) {
          for (let near = row - 1; near <= row + 1; near++) {
            if (sources[near] !== -1) continue;
            sources[near] = source;
            queue[end++] = near;
          }
        }
      }
    }
    this.#stride = stride;
    this.#sources = sources;
  }

  /** The row-major index of the cell's source; −1 if none was reached. */
  sourceOf(i: number, j: number): number {
    const source = this.#sources[(j + 1) * this.#stride + i + 1] ?? -1;
    return source === -1 ? -1 : (source >> 16) * (this.#stride - 2) + (source & 0xffff);
  }

  /** The Euclidean distance to that source, in cells. */
  distanceOf(i: number, j: number): number {
    const source = this.#sources[(j + 1) * this.#stride + i + 1] ?? -1;
    if (source === -1) return UNREACHED;
    const across = i - (source & 0xffff);
    const down = j - (source >> 16);
    return Math.sqrt(across * across + down * down);
  }
}

const hasFreeNeighbour = (sources: Int32Array, cell: number, stride: number): boolean =>
  sources[cell - 1] === -1 ||
  sources[cell + 1] === -1 ||
  sources[cell - stride - 1] === -1 ||
  sources[cell - stride] === -1 ||
  sources[cell - stride + 1] === -1 ||
  sources[cell + stride - 1] === -1 ||
  sources[cell + stride] === -1 ||
  sources[cell + stride + 1] === -1;
