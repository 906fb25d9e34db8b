import type { QuickKey } from '#content/stock/inventory.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type {
  Actor,
  HasEvents,
  HasMap,
  HasMode,
  HasRandom,
  HasReplication,
  HasScene,
  HasTime,
  ModeOwnership,
  StaticHit,
} from '../../world.ts';
import type { Standing } from '../feet.ts';
import type { Inventory } from '../inventory.ts';
import type { ItemInstance } from '../item.ts';
import type { Pile } from './pile.ts';

/** A character that picks up and drops items. */
export interface Collector extends Actor, Standing {
  readonly inv: Inventory;
  cash?: number;
  readonly held?: QuickKey | undefined;
  /** The vehicle that it sits in, beside which dropped items land. */
  readonly vehicle?: { exitSpot(): V } | undefined;
  select?(key: QuickKey): boolean;
  velocity(out: V): V;
}

export interface PickupEvents {
  /** A character picked up money. */
  cash: { readonly character: Actor; readonly amount: number };
}

export interface PickupHooks extends ModeOwnership {
  onCashTaken(pile: Pile): void;
}

export interface PickupVisuals {
  /** Creates a pile's node, with the top item as its `model`. */
  pickup(item: ItemInstance, ring: boolean): Object3D & { readonly model?: Object3D };
  /** Updates the node to show the current top item. */
  refreshPickup(pile: Pile): void;
}

/** What pickups need from their world. */
export interface PickupWorld
  extends HasTime,
    HasRandom,
    HasEvents<PickupEvents>,
    HasMap,
    HasMode<PickupHooks>,
    HasReplication,
    HasScene<PickupVisuals> {
  /** Absent if physics failed to start. */
  readonly physics?: {
    /** False while it is being built. */
    readonly ready: boolean;
    addPile(pile: Pile, vel: V): void;
    clearWayForPile(from: V, to: V): number;
    removePile(pile: Pile): void;
  };
  /**
   * What carries something that comes down from the height `fromY`: the ground, or the top of an obstacle that is at most
   * `topReach` metres higher.
   */
  landingHeight(x: number, z: number, fromY: number, topReach?: number): number;
  /** The water surface height; −Infinity where there is no water. */
  waveHeight(x: number, z: number): number;
  /** Raycasts against static geometry; the direction must be a unit vector. */
  rayStatic(origin: V, direction: V, range: number): StaticHit | undefined;
}
