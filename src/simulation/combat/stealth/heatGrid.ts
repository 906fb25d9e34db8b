import type { CombatHeat } from '#content/stock/stealth.ts';
import type { V } from '#core/vector.ts';

interface HeatCell {
  /** The heat at the world time `t`. */
  readonly v: number;
  readonly t: number;
}

/** The cell count above which cold cells are pruned. */
const MAX_CELLS = 4096;
/** The fraction of a cell's heat that is felt in the eight around it. */
const NEIGHBOUR_FACTOR = 0.6;

const keyOf = (ix: number, iz: number): number => ix * 2 ** 26 + iz;

const heatOf = (cell: HeatCell | undefined, { cool }: CombatHeat, now: number): number =>
  cell ? Math.max(0, cell.v - cool * (now - cell.t)) : 0;

/** A sparse grid of recent combat. Cells cool linearly, evaluated on demand. */
export class HeatGrid {
  readonly #cells = new Map<number, HeatCell>();

  add({ x, z }: V, amount: number, settings: CombatHeat, now: number): void {
    const cells = this.#cells;
    const key = keyOf(Math.floor(x / settings.cell), Math.floor(z / settings.cell));
    cells.set(key, { v: Math.min(settings.max, heatOf(cells.get(key), settings, now) + amount), t: now });
    if (cells.size <= MAX_CELLS) return;
    for (const [other, cell] of cells) if (heatOf(cell, settings, now) <= 0) cells.delete(other);
  }

  at({ x, z }: V, settings: CombatHeat, now: number): number {
    const ix = Math.floor(x / settings.cell);
    const iz = Math.floor(z / settings.cell);
    let hottest = 0;
    for (let dx = -1; dx <= 1; dx++) {
      for (let dz = -1; dz <= 1; dz++) {
        const heat = heatOf(this.#cells.get(keyOf(ix + dx, iz + dz)), settings, now);
        hottest = Math.max(hottest, dx === 0 && dz === 0 ? heat : heat * NEIGHBOUR_FACTOR);
      }
    }
    return hottest;
  }

  clear(): void {
    this.#cells.clear();
  }
}
