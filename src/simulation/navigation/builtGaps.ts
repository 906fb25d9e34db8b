import { type Bounds, distanceToEdge } from '#core/bounds.ts';
import type { CleanUp } from '#core/disposal.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import { addDoorway, reachOf, withoutMargin } from './doorwayNodes.ts';
import { LocalColliders, type WalkingBody } from './localColliders.ts';
import { findNarrowPassages } from './narrowPassages.ts';
import type { NavEdges } from './navEdges.ts';
import type { NavNodes } from './navNodes.ts';
import { findGaps, type Opening } from './openings.ts';

/** In a wider gap, people fit on the centre of a cell. */
const MAX_WIDTH_METRES = 2.2;
/** What changes this far from a gap may be in its way. */
const REACH_METRES = 1;
/** The side of the squares that are searched. It also covers the walls of the gaps at their edges. */
const SQUARE_METRES = 4;

/** Leads paths through the doorways without a door, and the narrow rooms, that are built during the round. */
export class BuiltGaps {
  readonly #map: BuiltMap;
  readonly #body: WalkingBody;
  readonly #nodes: NavNodes;
  readonly #edges: NavEdges;
  readonly #gaps = new Map<Opening, CleanUp>();
  /** The squares where something changed. All the parts of a machine may change at once. */
  readonly #changed = new Map<string, Bounds>();

  constructor(map: BuiltMap, body: WalkingBody, nodes: NavNodes, edges: NavEdges) {
    this.#map = map;
    this.#body = body;
    this.#nodes = nodes;
    this.#edges = edges;
  }

  groundChanged(minX: number, minZ: number, maxX: number, maxZ: number): void {
    // Vehicles are too wide for any.
    if (2 * this.#body.clearance > MAX_WIDTH_METRES) return;
    const size = SQUARE_METRES;
    for (let x = size * Math.floor((minX - REACH_METRES) / size); x < maxX + REACH_METRES; x += size) {
      for (let z = size * Math.floor((minZ - REACH_METRES) / size); z < maxZ + REACH_METRES; z += size)
        this.#changed.set(`${x},${z}`, { minX: x, minZ: z, maxX: x + size, maxZ: z + size });
    }
  }

  /** Finds the gaps anew where something was built, moved or removed. Yields for time slicing. */
  *update(): Generator<void, void> {
    const changed = [...this.#changed];
    for (const [key, square] of changed) {
      this.#changed.delete(key);
      const isInside = ({ sill }: Opening): boolean => distanceToEdge(square, sill) >= 0;
      for (const [gap, undo] of this.#gaps) {
        if (!isInside(gap)) continue;
        undo();
        this.#gaps.delete(gap);
      }
      const { minX, minZ, maxX, maxZ } = square;
      const nearby = this.#map.solidIndex.within(minX, minZ, maxX, maxZ, [], ({ rect }) =>
        rect.contains((minX + maxX) / 2, (minZ + maxZ) / 2, SQUARE_METRES),
      );
      // Lower things are furniture or parts of machines.
      const walls = nearby.filter(
        ({ dynamicObject, minY, maxY }) => dynamicObject && maxY - minY >= this.#body.bodyHigh,
      );
      const found = yield* findGaps(
        this.#map,
        withoutMargin(this.#body),
        walls,
        MAX_WIDTH_METRES,
        [],
        nearby,
      );
      for (const gap of found.filter(isInside)) {
        yield;
        this.#gaps.set(gap, this.#add(gap));
      }
    }
    for (const [, square] of changed) yield* this.#moveAside(square);
  }

  /** There may be room for a person beside a staircase, for example, but not on the centres of the cells. */
  *#moveAside({ minX, minZ, maxX, maxZ }: Bounds): Generator<void, void> {
    const nodes = this.#nodes;
    const { cell, blocked, doorways, ground } = nodes;
    const near = new LocalColliders(this.#map, this.#body).gather(minX, minZ, maxX, maxZ);
    const crowded: number[] = [];
    for (let x = minX + cell / 2; x < maxX; x += cell) {
      for (let z = minZ + cell / 2; z < maxZ; z += cell) {
        for (let k = nodes.index(x, z); k >= 0; k = nodes.above(k)) {
          if (blocked[k] || doorways.has(k)) continue;
          nodes.removeNarrow(k);
          if (!near.bodyFits(nodes.cx(k), nodes.cz(k), ground[k] ?? 0)) crowded.push(k);
        }
      }
    }
    yield* findNarrowPassages(this.#map, this.#body, nodes, crowded);
    this.#edges.invalidate(minX, minZ, maxX, maxZ);
  }

  #add(gap: Opening): CleanUp {
    const { x, z } = gap.sill;
    const reach = reachOf(gap);
    const invalidate = () => this.#edges.invalidate(x - reach, z - reach, x + reach, z + reach);
    const undo = addDoorway(this.#map, this.#body, this.#nodes, gap);
    invalidate();
    return () => {
      undo();
      invalidate();
    };
  }
}
