import type { ItemInstance } from '../item.ts';
import { type Refusal, Refused } from '../transaction.ts';
import type { InventoryTarget } from './inventoryTarget.ts';
import type { ResolvedTarget } from './resolveTarget.ts';
import { type InventorySnapshot, type ItemSnapshot, inventorySnapshot, itemSnapshot } from './snapshots.ts';

/** One inventory as shown to a player. */
export interface InventoryRecord extends InventorySnapshot {
  readonly target: InventoryTarget;
  readonly label: string;
  /** For a pile: its loose items, or the single item being inspected. */
  readonly roots?: readonly (ItemSnapshot | null)[];
}

/** A pile within reach, without the contents of its bags. */
export interface PileSummary {
  readonly target: InventoryTarget;
  readonly label: string;
  readonly items: readonly {
    readonly uid: number;
    readonly id: string;
    readonly count: number;
    readonly ammo?: number | undefined;
    /** Whether the item has grids to open. */
    readonly inspectable: boolean;
  }[];
}

export type InventoryView =
  | {
      readonly ok: true;
      readonly self: InventoryRecord;
      readonly selected: InventoryRecord | null;
      readonly nearby: readonly PileSummary[];
      /** Why the selected inventory was closed; otherwise empty. */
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
    uid,
    id,
    count,
    ammo,
    inspectable: (grids?.length ?? 0) > 0,
  })),
});
