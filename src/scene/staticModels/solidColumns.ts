// Flood-fills a model's columns to turn its hollow shell into a solid volume.
import type { ModelColumns } from './modelColumns.ts';

/** What stands out of a wall is its decoration up to this height (metres). */
const MAX_DECORATION_HEIGHT = 1.5;

/**
 * Fills what the model encloses. Sills and plinths that stick out of a wall by one column are its decoration and
 * block no character.
 */
export function closeInside(columns: ModelColumns): void {
  const { nx, nz, low, highFrom, highTo, detail } = columns;
  for (let column = 0; column < nx * nz; column++) {
    const top = low[column] ?? 0;
    if (top > 0 && (highFrom[column] ?? 0) - top < detail.minGap) raise(columns, column);
  }
  const reached = openToOutside(columns);
  for (let column = 0; column < nx * nz; column++) {
    if (reached[column] === 0 && highTo[column] !== 0) raise(columns, column);
  }

  const decoration: number[] = [];
  for (let column = 0; column < nx * nz; column++) {
    const top = low[column] ?? 0;
    if (top > 0 && top < MAX_DECORATION_HEIGHT && isBetweenWallAndAir(columns, column))
      decoration.push(column);
  }
  for (const column of decoration) low[column] = 0;
}

function isBetweenWallAndAir({ nx, nz, low }: ModelColumns, column: number): boolean {
  const i = column % nx;
  const j = (column - i) / nx;
  let isAtWall = false;
  let isAtAir = i === 0 || j === 0 || i === nx - 1 || j === nz - 1;
  for (let row = Math.max(j - 1, 0); row <= Math.min(j + 1, nz - 1); row++) {
    for (let at = row * nx + Math.max(i - 1, 0); at <= row * nx + Math.min(i + 1, nx - 1); at++) {
      const top = low[at] ?? 0;
      if (top >= MAX_DECORATION_HEIGHT) isAtWall = true;
      else if (top === 0) isAtAir = true;
    }
  }
  return isAtWall && isAtAir;
}

/** Merges a column's ground span with its overhead span. */
function raise({ low, highFrom, highTo }: ModelColumns, column: number): void {
  low[column] = Math.max(low[column] ?? 0, highTo[column] ?? 0);
  highFrom[column] = Infinity;
  highTo[column] = 0;
}

/** Marks the columns that are reachable from outside the model. */
function openToOutside({ nx, nz, low, highFrom, detail }: ModelColumns): Uint8Array {
  const reached = new Uint8Array(nx * nz);
  const open = new Int32Array(nx * nz);
  let count = 0;
  const reach = (column: number, floor: number, ceiling: number): void => {
    if (reached[column] !== 0) return;
    const passage = Math.min(ceiling, highFrom[column] ?? 0) - Math.max(floor, low[column] ?? 0);
    if (passage < detail.minGap) return;
    reached[column] = 1;
    open[count++] = column;
  };
  for (let i = 0; i < nx; i++) {
    reach(i, 0, Infinity);
    reach((nz - 1) * nx + i, 0, Infinity);
  }
  for (let j = 0; j < nz; j++) {
    reach(j * nx, 0, Infinity);
    reach(j * nx + nx - 1, 0, Infinity);
  }
  while (count > 0) {
    const column = open[--count] ?? 0;
    const floor = low[column] ?? 0;
    const ceiling = highFrom[column] ?? 0;
    const i = column % nx;
    if (i > 0) reach(column - 1, floor, ceiling);
    if (i < nx - 1) reach(column + 1, floor, ceiling);
    if (column >= nx) reach(column - nx, floor, ceiling);
    if (column < nx * (nz - 1)) reach(column + nx, floor, ceiling);
  }
  return reached;
}
