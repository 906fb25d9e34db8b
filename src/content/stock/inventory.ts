/** What a person wears, carries in hand and reaches with the number keys. */
export const INVENTORY = {
  /** In the order of the screen, which is also the order in which worn protection meets a hit. */
  slots: ['head', 'mask', 'shirt', 'jacket', 'vest', 'pants', 'gloves', 'shoes', 'backpack'],
  /** In the order in which looting fills them and a usable gun is looked for. */
  weapons: ['primary1', 'primary2', 'sidearm', 'melee', 'tool', 'radio'],
  /** What the number keys select, from 1 on. "rocks" always has one. */
  keys: ['primary1', 'primary2', 'sidearm', 'melee', 'throwable', 'rocks', 'tool', 'radio'],
  /** Metres: from here a body or a pile can be searched. */
  lootReach: 2.4 as number,
  /** Seconds that dropped items stay on the ground. */
  dropLife: 120 as number,
} as const;

export type EquipmentSlot = (typeof INVENTORY.slots)[number];
export type WeaponSlot = (typeof INVENTORY.weapons)[number];
export type QuickKey = (typeof INVENTORY.keys)[number];
