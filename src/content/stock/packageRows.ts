import { cloneData } from '#core/plainData.ts';
import { ITEMS } from './items.ts';
import { OUTFITS } from './outfits.ts';
import { PROPS } from './props.ts';
import { WEAPON_MODELS } from './weaponModels.ts';

/**
 * The rows that packages add to a table. They stay while the program runs, and each belongs to the package that
 * brought it: another world with the same package finds its row there already.
 */
export class PackageRows {
  /** What messages call the table. */
  readonly word: string;
  /** From a row's id to the package that added it; rows of the program have no owner. */
  readonly owners = new Map<string, string>();
  readonly #rows: Record<string, unknown>;

  constructor(word: string, rows: Record<string, unknown>) {
    this.word = word;
    this.#rows = rows;
  }

  /** Stores a copy of the row; answers what takes it back, or nothing when the package's row was there. */
  add(owner: string, id: string, row: unknown): (() => void) | undefined {
    if (this.has(id)) {
      if (this.owners.get(id) === owner) return undefined;
      throw new Error(`${this.word} "${id}" already exists`);
    }
    this.#rows[id] = cloneData(row);
    this.owners.set(id, owner);
    return () => {
      delete this.#rows[id];
      this.owners.delete(id);
    };
  }

  list(): string[] {
    return Object.keys(this.#rows).sort();
  }

  get(id: string): unknown {
    return this.has(id) ? cloneData(this.#rows[id]) : undefined;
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
