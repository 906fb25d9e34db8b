/** For every cell of a grid the cell that it spread from, −1 where nothing spread, and the distance in cells. */
export interface NearestCells {
  source: Int32Array;
  distance: Float64Array;
}

export const UNREACHED = 1e9;

/** Spreads from the source cells to their eight neighbours and on, in rings. */
export function nearestCells(w: number, h: number, isSource: (cell: number) => boolean): NearestCells {
  const source = new Int32Array(w * h).fill(-1);
  const distance = new Float64Array(w * h).fill(UNREACHED);
  const queue = new Int32Array(w * h);
  let end = 0;
  for (let cell = 0; cell < w * h; cell++) {
    if (!isSource(cell)) continue;
    source[cell] = cell;
    distance[cell] = 0;
    queue[end++] = cell;
  }
  for (let next = 0; next < end; next++) {
    const cell = queue[next] ?? 0;
    const from = source[cell] ?? 0;
    const fromI = from % w;
    const fromJ = (from - fromI) / w;
    const i = cell % w;
    const j = (cell - i) / w;
    const i0 = i > 0 ? i - 1 : 0;
    const i1 = i < w - 1 ? i + 1 : i;
    const j1 = j < h - 1 ? j + 1 : j;
    for (let nj = j > 0 ? j - 1 : 0; nj <= j1; nj++) {
      for (let ni = i0; ni <= i1; ni++) {
        const near = nj * w + ni;
        if (source[near] !== -1) continue;
        const di = ni - fromI;
        const dj = nj - fromJ;
        source[near] = from;
        distance[near] = Math.sqrt(di * di + dj * dj);
        queue[end++] = near;
      }
    }
  }
  return { source, distance };
}
