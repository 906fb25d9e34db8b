import type { V } from '#core/vector.ts';
import type { Actor, HasMode, HasPeople, HasReplication } from '../../world.ts';
import type { Standing } from '../feet.ts';
import type { Inventory } from '../inventory.ts';
import type { Pickups } from '../pickups/pickups.ts';
import type { Collector } from '../pickups/pickupWorld.ts';
import type { InventoryTarget } from './inventoryTarget.ts';

/** Somebody whose inventory is looked into, their own or, once dead, by others. */
export interface Bearer extends Actor, Standing, Collector {
  readonly id: number;
  readonly name?: string;
  readonly lootable?: boolean;
  /** Writes where the belongings lie, and answers it. */
  lootPos?(out: V): V;
}

/** What is left of somebody. */
export interface Remains {
  readonly id: string;
  readonly actor?: { readonly name?: string };
  readonly inv: Inventory;
  readonly phase: 'body' | 'bag';
  readonly lootable: boolean;
  readonly removed: boolean;
  readonly position: V;
}

/** Somebody who takes part, in whatever body. */
export interface Participant {
  readonly character?: Bearer | undefined;
}

type MayAccess = (participant: Participant, target: InventoryTarget, operation: string) => unknown;

export interface InventoryHooks {
  /** False refuses; the operation is "inspect". */
  readonly canInspectInventory: MayAccess;
  /** The same for what changes an inventory; asked for where the item is and for where it goes. */
  readonly canManageInventory: MayAccess;
}

/** What the inventory service asks of its world. */
export interface InventoryWorld extends HasPeople<Bearer>, HasMode<InventoryHooks>, HasReplication {
  readonly participants: readonly Participant[];
  readonly pickups?: Pickups;
  readonly corpses?: { get(id: string): Remains | undefined };
  /** Without it nothing is ever in the way. */
  lineOfSight?(from: V, to: V): boolean;
}
