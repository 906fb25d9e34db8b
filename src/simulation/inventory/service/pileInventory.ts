import type { EquipmentSlot, WeaponSlot } from '#content/stock/inventory.ts';
import { Inventory } from '../inventory.ts';
import { contents, type ItemInstance } from '../item.ts';
import { stacksOf } from '../pickups/bundle.ts';
import { type Container, type ItemPlace, placeInside } from '../places.ts';

/** A pile viewed as an inventory without slots: items lie loose or inside bags in the pile. */
export class PileInventory extends Inventory {
  /** The pile's item list, shared by reference. */
  readonly loose: ItemInstance[];

  constructor(loose: ItemInstance[]) {
    super();
    this.loose = loose;
  }

  override all(): ItemInstance[] {
    return this.loose.flatMap((item) => [item, ...contents(item)]);
  }

  override containers(): Container[] {
    return this.all().flatMap((item) => (item.grids ?? []).map((grid, index) => ({ item, grid, index })));
  }

  override first(accepts: (item: ItemInstance) => unknown): ItemInstance | undefined {
    return this.pocketed().find(accepts);
  }

  override locate(item: ItemInstance): ItemPlace | undefined {
    return this.loose.includes(item) ? { type: 'pile' } : placeInside(this.all(), item);
  }

  override canWear(_item: ItemInstance, _slot: string | undefined): _slot is EquipmentSlot {
    return false;
  }

  override canHold(_item: ItemInstance, _slot: string): _slot is WeaponSlot {
    return false;
  }

  protected override vacate(item: ItemInstance, place: ItemPlace): void {
    if (place.type === 'pile') this.loose.splice(this.loose.indexOf(item), 1);
    else super.vacate(item, place);
  }

  /** Rounds that fit in no bag are left loose on the ground. */
  protected override stowRounds(ammo: string, rounds: number): void {
    this.loose.push(...stacksOf(ammo, this.addNew(ammo, { count: rounds, equip: false })));
  }
}
