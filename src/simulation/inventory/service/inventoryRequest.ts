import type { InventoryTarget } from './inventoryTarget.ts';

/** An operation on one item, idempotent per `operationId`. */
export interface InventoryRequest {
  /** Up to 80 letters, digits, "_" and "-". */
  readonly operationId: string;
  readonly action: 'move' | 'quick' | 'equip' | 'split' | 'insert' | 'extract' | 'drop';
  /** The source inventory; defaults to the requester's. */
  readonly from?: InventoryTarget;
  readonly itemUid: number;
  /** The destination; defaults to any free space in the requester's inventory. */
  readonly to?: InventoryPlace;
  /** How many to split off. */
  readonly count?: number;
  /** The versions that the requester last saw. A mismatch refuses the request. */
  readonly expectedVersions?: { readonly from?: number; readonly to?: number };
}

/** At most one of: an equipment slot, a weapon slot, a container position, or an insert slot. */
export interface InventoryPlace {
  readonly target?: InventoryTarget;
  readonly slot?: string;
  readonly weapon?: string;
  readonly containerUid?: number;
  readonly gridIndex?: number;
  /** In grid cells. */
  readonly x?: number;
  readonly y?: number;
  readonly rot?: 0 | 1;
  readonly hostUid?: number;
  readonly insert?: string;
}
