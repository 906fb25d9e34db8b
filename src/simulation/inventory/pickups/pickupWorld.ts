import type { QuickKey } from '#content/stock/inventory.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type {
  Actor,
  HasEvents,
  HasMode,
  HasReplication,
  HasScene,
  HasTime,
  ModeOwnership,
} from '../../world.ts';
import type { Standing } from '../feet.ts';
import type { Inventory } from '../inventory.ts';
import type { ItemInstance } from '../item.ts';
import type { Pile } from './pile.ts';

/** Somebody who picks things up and drops them. */
export interface Collector extends Actor, Standing {
  readonly inv: Inventory;
  cash?: number;
  readonly held?: QuickKey | undefined;
  select?(key: QuickKey): boolean;
  velocity(out: V): V;
}

export interface PickupEvents {
  cash: { readonly character: Actor; readonly amount: number };
}

export interface PickupHooks extends ModeOwnership {
  onCashTaken(pile: Pile): void;
}

export interface PickupVisuals {
  /** The node of a pile, with the item on top as its `model`. */
  pickup(item: ItemInstance, ring: boolean): Object3D & { readonly model?: Object3D };
  /** Shows the item that is on top now. */
  refreshPickup(pile: Pile): void;
}

/** What the things on the ground ask of their world. */
export interface PickupWorld
  extends HasTime,
    HasEvents<PickupEvents>,
    HasMode<PickupHooks>,
    HasReplication,
    HasScene<PickupVisuals> {
  /** Missing where physics did not start. */
  readonly physics?: {
    /** False while it is still being built. */
    readonly ready: boolean;
    addPile(pile: Pile, vel: V): void;
    removePile(pile: Pile): void;
  };
  /** The highest surface at the point that somebody standing at the height `fromY` can step onto. */
  groundHeight(x: number, z: number, fromY?: number): number;
}
