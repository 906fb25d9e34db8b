import { addDoorway } from '../navigation/doorwayNodes.ts';
import type { NavGrid } from '../navigation/navGrid.ts';
import { doorOpening } from '../navigation/openings.ts';
import type { DoorRecord, GroundBounds } from './doorRecord.ts';

/** What `Doorways` needs from the door system. */
export interface PlacedDoors {
  readonly list: readonly DoorRecord[];
  /** Incremented when a door is added, moved or removed. */
  readonly placements: number;
}

/**
 * Keeps a grid up to date with the doors: leads paths through those that were built after it, and has a mask of the cells
 * near a door, so that a search skips door tests in the thousands of cells without one.
 */
export class Doorways {
  readonly #grid: NavGrid;
  readonly #doors: PlacedDoors;
  readonly #marks: Uint8Array;
  /** The doors that were built after the grid, by their closed leaf, which is replaced when they move. */
  readonly #built = new Map<DoorRecord['closed'], { undo(): void; reach: GroundBounds }>();
  #placements = -1;

  constructor(grid: NavGrid, doors: PlacedDoors) {
    this.#grid = grid;
    this.#doors = doors;
    this.#marks = new Uint8Array(grid.w * grid.h);
  }

  /** Whether a door could block an edge from this node. */
  isNear(k: number): boolean {
    this.update();
    return this.#marks[this.#grid.nodeCells[k] ?? 0] === 1;
  }

  update(): void {
    const { placements } = this.#doors;
    if (this.#placements === placements) return;
    this.#placements = placements;
    this.#align();
    this.#mark();
  }

  #align(): void {
    const grid = this.#grid;
    const placed = new Set(this.#doors.list.map(({ closed }) => closed));
    for (const [closed, { undo, reach }] of this.#built) {
      if (placed.has(closed)) continue;
      undo();
      grid.groundChanged(...reach);
      this.#built.delete(closed);
    }
    for (const { id, closed, def, reach } of this.#doors.list) {
      if (this.#built.has(closed) || grid.map.doorDefinitions?.some((door) => door.id === id)) continue;
      this.#built.set(closed, { undo: addDoorway(grid.map, grid, grid, doorOpening(def)), reach });
      grid.groundChanged(...reach);
    }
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
  }
}
