import type { GridSize } from '#content/stock/items/itemDefinition.ts';

/** What a grid needs to know to place an item. */
interface Packable {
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

export interface GridEntry<Item extends Packable> extends GridSpot {
  readonly item: Item;
}

const SINGLE_CELL: GridSize = [1, 1];
const widthOf = ({ def: { size = SINGLE_CELL } }: Packable, rot: Turn): number => size[rot === 1 ? 1 : 0];
const heightOf = ({ def: { size = SINGLE_CELL } }: Packable, rot: Turn): number => size[rot === 1 ? 0 : 1];

/** Whether the footprint at the spot overlaps the entry's. */
export const overlaps = (item: Packable, { x, y, rot }: GridSpot, entry: GridEntry<Packable>): boolean =>
  x < entry.x + widthOf(entry.item, entry.rot) &&
  y < entry.y + heightOf(entry.item, entry.rot) &&
  entry.x < x + widthOf(item, rot) &&
  entry.y < y + heightOf(item, rot);

/** A rectangular grid of cells that holds items: a pocket or a bag compartment. */
export class Grid<Item extends Packable> {
  readonly w: number;
  readonly h: number;
  /** In insertion order. */
  items: GridEntry<Item>[] = [];

  constructor(w: number, h: number) {
    this.w = w;
    this.h = h;
  }

  /** An item's footprint in cells. */
  static size(item: Packable, rot: Turn = 0): GridSize {
    return [widthOf(item, rot), heightOf(item, rot)];
  }

  entryOf(item: Packable): GridEntry<Item> | undefined {
    return this.items.find((entry) => entry.item === item);
  }

  /** Whether the item fits at the position, ignoring itself and `ignore`. */
  fits(item: Packable, x: number, y: number, rot: Turn = 0, ignore?: Packable): boolean {
    return (
      Number.isInteger(x) &&
      Number.isInteger(y) &&
      x >= 0 &&
      y >= 0 &&
      x + widthOf(item, rot) <= this.w &&
      y + heightOf(item, rot) <= this.h &&
      !this.#blocker(item, { x, y, rot }, ignore)
    );
  }

  /** First-fit search in row-major order. Rotates the item only if it fits upright nowhere. */
  findSpot(item: Packable, ignore?: Packable): GridSpot | undefined {
    const isSquare = widthOf(item, 0) === heightOf(item, 0);
    return this.#findTurned(item, 0, ignore) ?? (isSquare ? undefined : this.#findTurned(item, 1, ignore));
  }

  /** Places the item without checking for overlap; call `fits` first. */
  place(item: Item, x: number, y: number, rot: Turn = 0): void {
    this.remove(item);
    this.items.push({ item, x, y, rot });
  }

  remove(item: Packable): boolean {
    const index = this.items.findIndex((entry) => entry.item === item);
    if (index < 0) return false;
    this.items.splice(index, 1);
    return true;
  }

  /** Copies the grid; the items are shared. */
  clone(): Grid<Item> {
    const copy = new Grid<Item>(this.w, this.h);
    copy.items = this.items.map((entry) => ({ ...entry }));
    return copy;
  }

  #findTurned(item: Packable, rot: Turn, ignore?: Packable): GridSpot | undefined {
    const lastX = this.w - widthOf(item, rot);
    const lastY = this.h - heightOf(item, rot);
    for (let y = 0; y <= lastY; y++) {
      for (let x = 0; x <= lastX; ) {
        const spot = { x, y, rot };
        const blocker = this.#blocker(item, spot, ignore);
        if (!blocker) return spot;
        // Skip to the end of the blocking item.
        x = blocker.x + widthOf(blocker.item, blocker.rot);
      }
    }
    return undefined;
  }

  #blocker(item: Packable, spot: GridSpot, ignore?: Packable): GridEntry<Item> | undefined {
    return this.items.find(
      (entry) => entry.item !== item && entry.item !== ignore && overlaps(item, spot, entry),
    );
  }
}
