import type { InventoryTarget } from './inventoryTarget.ts';

/** Something to be done to one item. It happens once for each `operationId`. */
export interface InventoryRequest {
  /** Up to 80 letters, digits, "_" and "-". */
  readonly operationId: string;
  readonly action: 'move' | 'quick' | 'equip' | 'split' | 'insert' | 'extract' | 'drop';
  /** Where the item is; with whoever asks when missing. */
  readonly from?: InventoryTarget;
  readonly itemUid: number;
  /** Where it goes; to whoever asks, and where there is room, when missing. */
  readonly to?: InventoryPlace;
  /** How many to split off. */
  readonly count?: number;
  /** What whoever asks has seen last. Another version refuses. */
  readonly expectedVersions?: { readonly from?: number; readonly to?: number };
}

/** One place at most: a slot for clothes, one for a weapon, a spot in a container, or a slot of another item. */
export interface InventoryPlace {
  readonly target?: InventoryTarget;
  readonly slot?: string;
  readonly weapon?: string;
  readonly containerUid?: number;
  readonly gridIndex?: number;
  /** Cells. */
  readonly x?: number;
  readonly y?: number;
  readonly rot?: 0 | 1;
  readonly hostUid?: number;
  readonly insert?: string;
}
