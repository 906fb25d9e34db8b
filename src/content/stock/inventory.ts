/** A character's equipment slots, weapon slots and quick keys. */
export const INVENTORY = {
  /** In display order, which is also the order in which armour absorbs a hit. */
  slots: ['head', 'mask', 'shirt', 'jacket', 'vest', 'pants', 'gloves', 'shoes', 'backpack'],
  /** In the order used for looting and for finding a usable gun. */
  weapons: ['primary1', 'primary2', 'sidearm', 'melee', 'tool', 'radio'],
  /** What the number keys select, starting at 1. "rocks" is always available. */
  keys: ['primary1', 'primary2', 'sidearm', 'melee', 'throwable', 'rocks', 'tool', 'radio'],
  /** Maximum distance for searching a corpse or pile, in metres. */
  lootReach: 2.4 as number,
  /** Seconds that dropped items stay on the ground. */
  dropLife: 120 as number,
} as const;

export type EquipmentSlot = (typeof INVENTORY.slots)[number];
export type WeaponSlot = (typeof INVENTORY.weapons)[number];
export type QuickKey = (typeof INVENTORY.keys)[number];
