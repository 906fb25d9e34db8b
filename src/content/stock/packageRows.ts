import { cloneData } from '#core/plainData.ts';
import { ITEMS } from './items.ts';
import { OUTFITS } from './outfits.ts';
import { PROPS } from './props.ts';
import { WEAPON_MODELS } from './weaponModels.ts';

/**
 * The rows that packages add to a table. They last for the process and are owned by their package, so another world
 * with the same package finds them already registered.
 */
export class PackageRows {
  /** The table's name in error messages. */
  readonly tableName: string;
  /** Row id → owning package. Stock rows have no owner. */
  readonly owners = new Map<string, string>();
  readonly #rows: Record<string, unknown>;

  constructor(tableName: string, rows: Record<string, unknown>) {
    this.tableName = tableName;
    this.#rows = rows;
  }

  /** Stores a copy of the row and returns its removal callback, or undefined if this package already added it. */
  add(owner: string, id: string, row: unknown): (() => void) | undefined {
    if (this.has(id)) {
      if (this.owners.get(id) === owner) return undefined;
      throw new Error(`${this.tableName} "${id}" already exists`);
    }
    this.#rows[id] = cloneData(row);
    this.owners.set(id, owner);
    return () => this.remove(id);
  }

  /** Removes a package's row; stock rows stay. */
  remove(id: string): void {
    if (this.owners.delete(id)) delete this.#rows[id];
  }

  list(): string[] {
    return Object.keys(this.#rows).sort();
  }

  get(id: string): unknown {
    return this.has(id) ? cloneData(this.#rows[id]) : undefined;
  }

  /** The row itself, not a copy. It must exist. */
  stored(id: string): object {
    return this.#rows[id] as object;
  }

  has(id: string): boolean {
    return Object.hasOwn(this.#rows, id);
  }
}

/** The tables that packages extend. */
export const PACKAGE_ROWS = {
  items: new PackageRows('items', ITEMS),
  props: new PackageRows('props', PROPS),
  outfits: new PackageRows('outfits', OUTFITS),
  weaponModels: new PackageRows('weaponModels', WEAPON_MODELS),
} as const;
