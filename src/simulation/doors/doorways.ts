import type { NavGrid } from '../navigation/navGrid.ts';
import type { DoorRecord } from './doorRecord.ts';

/** What `Doorways` needs from the door system. */
export interface PlacedDoors {
  readonly list: readonly DoorRecord[];
  /** Incremented when a door is added, moved or removed. */
  readonly placements: number;
}

/** A mask of the grid cells near a door, so that a search skips door tests in the thousands of cells without one. */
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

  /** Whether a door could block an edge from this node. */
  isNear(k: number): boolean {
    if (this.#placements !== this.#doors.placements) this.#mark();
    return this.#marks[this.#grid.nodeCells[k] ?? 0] === 1;
  }

  #mark(): void {
    const { w, h, x0, z0, cell, clearance } = this.#grid;
    this.#marks.fill(0);
    // Edges extend into the neighbouring cells.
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
