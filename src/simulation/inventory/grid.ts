import type { GridSize } from '#content/stock/items/itemDefinition.ts';

/** What a grid needs to know to place an item. */
export interface Packable {
  readonly def: { readonly size?: GridSize };
}

/** 0 is upright; 1 is rotated, with width and height swapped. */
export type Turn = 0 | 1;

/** The top-left cell of an item. Cells are 0-based, x to the right and y down. */
export interface GridSpot {
  readonly x: number;
  readonly y: number;
  readonly rot: Turn;
}

export interface GridEntry<Thing extends Packable> extends GridSpot {
  readonly item: Thing;
}

const SINGLE_CELL: GridSize = [1, 1];
const widthOf = ({ def: { size = SINGLE_CELL } }: Packable, rot: Turn): number => size[rot === 1 ? 1 : 0];
const heightOf = ({ def: { size = SINGLE_CELL } }: Packable, rot: Turn): number => size[rot === 1 ? 0 : 1];

/** Whether the footprint at the spot overlaps the entry's. */
export const overlaps = (thing: Packable, { x, y, rot }: GridSpot, entry: GridEntry<Packable>): boolean =>
  x < entry.x + widthOf(entry.item, entry.rot) &&
  y < entry.y + heightOf(entry.item, entry.rot) &&
  entry.x < x + widthOf(thing, rot) &&
  entry.y < y + heightOf(thing, rot);

/** A rectangular grid of cells that holds items: a pocket or a bag compartment. */
export class Grid<Thing extends Packable> {
  readonly w: number;
  readonly h: number;
  /** In insertion order. */
  items: GridEntry<Thing>[] = [];

  constructor(w: number, h: number) {
    this.w = w;
    this.h = h;
  }

  /** An item's footprint in cells. */
  static size(thing: Packable, rot: Turn = 0): GridSize {
    return [widthOf(thing, rot), heightOf(thing, rot)];
  }

  entryOf(thing: Packable): GridEntry<Thing> | undefined {
    return this.items.find((entry) => entry.item === thing);
  }

  /** Whether the item fits at the position, ignoring itself and `ignore`. */
  fits(thing: Packable, x: number, y: number, rot: Turn = 0, ignore?: Packable): boolean {
    return (
      Number.isInteger(x) &&
      Number.isInteger(y) &&
      x >= 0 &&
      y >= 0 &&
      x + widthOf(thing, rot) <= this.w &&
      y + heightOf(thing, rot) <= this.h &&
      !this.#blocker(thing, { x, y, rot }, ignore)
    );
  }

  /** First-fit search in row-major order. Rotates the item only if it fits upright nowhere. */
  findSpot(thing: Packable, ignore?: Packable): GridSpot | undefined {
    const isSquare = widthOf(thing, 0) === heightOf(thing, 0);
    return this.#findTurned(thing, 0, ignore) ?? (isSquare ? undefined : this.#findTurned(thing, 1, ignore));
  }

  /** Places the item without checking for overlap; call `fits` first. */
  place(thing: Thing, x: number, y: number, rot: Turn = 0): void {
    this.remove(thing);
    this.items.push({ item: thing, x, y, rot });
  }

  remove(thing: Packable): boolean {
    const index = this.items.findIndex((entry) => entry.item === thing);
    if (index < 0) return false;
    this.items.splice(index, 1);
    return true;
  }

  /** Copies the grid; the items are shared. */
  clone(): Grid<Thing> {
    const copy = new Grid<Thing>(this.w, this.h);
    copy.items = this.items.map((entry) => ({ ...entry }));
    return copy;
  }

  #findTurned(thing: Packable, rot: Turn, ignore?: Packable): GridSpot | undefined {
    const lastX = this.w - widthOf(thing, rot);
    const lastY = this.h - heightOf(thing, rot);
    for (let y = 0; y <= lastY; y++) {
      for (let x = 0; x <= lastX; ) {
        const spot = { x, y, rot };
        const blocker = this.#blocker(thing, spot, ignore);
        if (!blocker) return spot;
        // Skip to the end of the blocking item.
        x = blocker.x + widthOf(blocker.item, blocker.rot);
      }
    }
    return undefined;
  }

  #blocker(thing: Packable, spot: GridSpot, ignore?: Packable): GridEntry<Thing> | undefined {
    return this.items.find(
      (entry) => entry.item !== thing && entry.item !== ignore && overlaps(thing, spot, entry),
    );
  }
}
