import type { ItemInstance } from '../item.ts';
import { type Refusal, Refused } from '../transaction.ts';
import type { InventoryTarget } from './inventoryTarget.ts';
import type { ResolvedTarget } from './resolveTarget.ts';
import { type InventorySnapshot, type ItemSnapshot, inventorySnapshot, itemSnapshot } from './snapshots.ts';

/** One inventory as its visitor sees it. */
export interface InventoryRecord extends InventorySnapshot {
  readonly target: InventoryTarget;
  readonly label: string;
  /** Of a pile: what lies loose, or the one item that is looked into. */
  readonly roots?: readonly (ItemSnapshot | null)[];
}

/** A pile within reach. It says nothing of what is inside its bags. */
export interface PileSummary {
  readonly target: InventoryTarget;
  readonly label: string;
  readonly items: readonly {
    readonly uid: number;
    readonly id: string;
    readonly count: number;
    readonly ammo?: number | undefined;
    /** Can be looked into. */
    readonly inspectable: boolean;
  }[];
}

export type InventoryView =
  | {
      readonly ok: true;
      readonly self: InventoryRecord;
      readonly selected: InventoryRecord | null;
      readonly nearby: readonly PileSummary[];
      /** Why the selected inventory is gone; empty when it is not. */
      readonly notice: string;
    }
  | Refusal;

export function describe({ inv, target, label, pile }: ResolvedTarget, itemUid?: unknown): InventoryRecord {
  const record = { target, label, ...inventorySnapshot(inv) };
  return pile
    ? { ...record, roots: rootsOf(inv.all(), pile.items, itemUid).map((item) => itemSnapshot(item)) }
    : record;
}

function rootsOf(all: readonly ItemInstance[], loose: readonly ItemInstance[], itemUid: unknown) {
  if (itemUid === undefined) return loose;
  const opened = all.filter(({ uid }) => uid === itemUid);
  if (opened.length === 0) throw new Refused('That bag is no longer on the ground');
  return opened;
}

export const summarize = (
  { target, label }: ResolvedTarget,
  items: readonly ItemInstance[],
): PileSummary => ({
  target,
  label,
  items: items.map(({ uid, id, count, ammo, grids }) => ({
    ...{ uid, id, count, ammo },
    inspectable: (grids?.length ?? 0) > 0,
  })),
});
