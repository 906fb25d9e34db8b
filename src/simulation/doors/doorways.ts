import type { NavGrid } from '../navigation/navGrid.ts';
import type { DoorRecord } from './doorRecord.ts';

/** What a grid asks of the doors to know which cells they can reach. */
export interface PlacedDoors {
  readonly list: readonly DoorRecord[];
  /** Grows when a door is put somewhere, moved or taken away. */
  readonly placements: number;
}

/** Marks the cells of a grid where a walker may meet a door: a search looks at thousands, of which few have one. */
export class Doorways {
  readonly #grid: NavGrid;
  readonly #doors: PlacedDoors;
  readonly #marks: Uint8Array;
  #placements = -1;

  constructor(grid: NavGrid, doors: PlacedDoors) {
    this.#grid = grid;
    this.#doors = doors;
    this.#marks = new Uint8Array(grid.w * grid.h);
  }

  /** Whether a door can stand in the way of a step from a node to its neighbours. */
  isNear(k: number): boolean {
    if (this.#placements !== this.#doors.placements) this.#mark();
    return this.#marks[this.#grid.nodeCells[k] ?? 0] === 1;
  }

  #mark(): void {
    const { w, h, x0, z0, cell, clearance } = this.#grid;
    this.#marks.fill(0);
    // Steps lead over the next cells.
    const margin = clearance * Math.SQRT2 + 2 * cell;
    for (const { reach } of this.#doors.list) {
      const [minX, minZ, maxX, maxZ] = reach;
      const i0 = Math.max(0, Math.floor((minX - margin - x0) / cell));
      const i1 = Math.min(w, Math.ceil((maxX + margin - x0) / cell));
      const j1 = Math.min(h, Math.ceil((maxZ + margin - z0) / cell));
      for (let j = Math.max(0, Math.floor((minZ - margin - z0) / cell)); j < j1; j++) {
        if (i0 < i1) this.#marks.fill(1, j * w + i0, j * w + i1);
      }
    }
    this.#placements = this.#doors.placements;
  }
}
