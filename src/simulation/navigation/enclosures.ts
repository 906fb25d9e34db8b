import type { NavGrid } from './navGrid.ts';
import { predecessors } from './predecessors.ts';

/** A region with more nodes than this is not treated as an enclosure. */
const MAX_ENCLOSED_NODES = 6000;

/** Detects goals in closed yards, in rooms and on roofs, by a flood fill against the direction of the edges. */
export class Enclosures {
  /** Per node: 1 once a flood has found it in a large region. A stale mark only skips this shortcut. */
  readonly #inLargeRegion: Uint8Array;

  constructor(nodeCount: number) {
    this.#inLargeRegion = new Uint8Array(nodeCount);
  }

  /** True only if no node that a search has reached can lead to the goal. Yields for time slicing. */
  *isCutOff(nav: NavGrid, goal: number, isReached: (k: number) => boolean): Generator<void, boolean> {
    const region = new Set([goal]);
    for (const k of region) {
      if (isReached(k)) return false;
      if (this.#inLargeRegion[k] || region.size > MAX_ENCLOSED_NODES) {
        for (const member of region) this.#inLargeRegion[member] = 1;
        return false;
      }
      for (const from of yield* predecessors(nav, k, region)) region.add(from);
      yield;
    }
    return true;
  }
}
