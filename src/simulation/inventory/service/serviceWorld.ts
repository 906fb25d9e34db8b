import type { V } from '#core/vector.ts';
import type { Actor, HasCharacters, HasMode, HasReplication } from '../../world.ts';
import type { Standing } from '../feet.ts';
import type { Inventory } from '../inventory.ts';
import type { Pickups } from '../pickups/pickups.ts';
import type { Collector } from '../pickups/pickupWorld.ts';
import type { InventoryTarget } from './inventoryTarget.ts';

/** A character with an inventory, which others can loot after its death. */
export interface InventoryOwner extends Actor, Standing, Collector {
  readonly id: number;
  readonly name: string;
  readonly lootable?: boolean;
  /** Writes the position of the loot and returns it. */
  lootPos(out: V): V;
}

/** A corpse or loot bag. */
export interface LootableCorpse {
  readonly id: string;
  readonly name: string;
  readonly inv: Inventory;
  readonly phase: 'body' | 'bag';
  readonly lootable: boolean;
  readonly removed: boolean;
  readonly position: V;
}

/** A session participant and its current character. */
export interface Participant {
  readonly character?: InventoryOwner | undefined;
}

type AccessHook = (participant: Participant, target: InventoryTarget, operation: string) => unknown;

export interface InventoryHooks {
  /** Returning false denies access. The operation is "inspect". */
  readonly canInspectInventory: AccessHook;
  /** The same for changes; called for both source and destination. */
  readonly canManageInventory: AccessHook;
  /** Returning false forbids the item. */
  allowItem(actor: InventoryOwner, itemId: string, context: object): unknown;
}

/** What the inventory service needs from its world. */
export interface InventoryWorld
  extends HasCharacters<InventoryOwner>,
    HasMode<InventoryHooks>,
    HasReplication {
  readonly participants: readonly Participant[];
  readonly pickups: Pickups;
  readonly corpses: {
    get(id: string): LootableCorpse | undefined;
    renew(inv: Inventory): void;
  };
  lineOfSight(from: V, to: V): boolean;
}
