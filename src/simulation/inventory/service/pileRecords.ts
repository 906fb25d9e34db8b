import type { HasReplication } from '../../world.ts';
import type { Pile } from '../pickups/pile.ts';
import { PileInventory } from './pileInventory.ts';

interface PileRecord {
  /** Fallback id for piles that are not replicated. */
  readonly id: string;
  readonly inv: PileInventory;
}

/** Lazily created inventory views of piles. */
export class PileRecords {
  readonly #world: HasReplication;
  readonly #records = new WeakMap<Pile, PileRecord>();
  #made = 0;

  constructor(world: HasReplication) {
    this.#world = world;
  }

  idOf(pile: Pile): string | number {
    return this.#world.replication.id(pile) ?? this.#recordOf(pile).id;
  }

  inventoryOf(pile: Pile): PileInventory {
    return this.#recordOf(pile).inv;
  }

  #recordOf(pile: Pile): PileRecord {
    let record = this.#records.get(pile);
    if (!record) {
      record = { id: `local-pile-${++this.#made}`, inv: new PileInventory(pile.items) };
      this.#records.set(pile, record);
    }
    return record;
  }
}
