import type { StockDamageKind } from '../damageKind.ts';
import type { HitZoneId } from '../hitZones.ts';
import type { EquipmentSlot } from '../inventory.ts';
import { mapRows } from '../rows.ts';
import type { AmmoId } from './ammunition.ts';
import type { ClothingDefinition, PlateDefinition, Protection } from './itemDefinition.ts';

interface WornProtection extends Protection {
  readonly zones: readonly HitZoneId[] | { readonly [Zone in HitZoneId]?: number };
  readonly resist: { readonly [Kind in StockDamageKind]?: number };
  readonly ammo?: { readonly [Ammo in AmmoId]?: number };
}

interface ClothingRow extends Omit<ClothingDefinition, 'kind'> {
  readonly equip: EquipmentSlot;
  readonly protection?: WornProtection;
}

const clothing = <Id extends string>(
  rows: Readonly<Record<Id, ClothingRow>>,
): Record<Id, ClothingDefinition> =>
  mapRows<Id, ClothingRow, ClothingDefinition>(rows, (row) => ({ kind: 'clothing', ...row }));

/** Headwear, shirts, jackets and vests. */
export const UPPER_CLOTHING = clothing({
  bandana: { name: 'Bandana', equip: 'mask', size: [1, 1], look: { color: 0x8a2a2a, pieces: ['bandana'] } },
  balaclava: {
    name: 'Balaclava',
    equip: 'mask',
    size: [1, 1],
    look: { color: 0x24262a, pieces: ['balaclava'] },
  },
  cap: { name: 'Cap', equip: 'head', size: [2, 1], look: { color: 0x3d5a80, pieces: ['cap'] } },
  beanie: { name: 'Beanie', equip: 'head', size: [1, 1], look: { pieces: ['beanie'] } },
  boonie: { name: 'Boonie Hat', equip: 'head', size: [2, 1], look: { pieces: ['boonie'] } },
  helmet: { name: 'Helmet', equip: 'head', size: [2, 2], look: { pieces: ['helmet'] } },
  officerCap: { name: 'Officer Cap', equip: 'head', size: [2, 1], look: { pieces: ['officerCap'] } },
  policeCap: { name: 'Police Cap', equip: 'head', size: [2, 1], look: { pieces: ['policeCap'] } },
  heavyHelmet: {
    name: 'Heavy Helmet',
    equip: 'head',
    size: [2, 2],
    look: { pieces: ['heavyHelmet'] },
    protection: {
      durability: 120,
      coverage: 0.25,
      zones: { head: 0.9 },
      resist: { bullet: 0.6, explosion: 0.5, melee: 0.7, thrown: 0.8 },
      speed: 0.99,
    },
  },
  tshirt: { name: 'T-shirt', equip: 'shirt', size: [2, 2], grids: [[2, 1]], look: { color: 0x6c7d8a } },
  workShirt: {
    name: 'Work Shirt',
    equip: 'shirt',
    size: [2, 2],
    grids: [
      [1, 1],
      [1, 1],
    ],
    look: { color: 0x4f6d8a, pieces: ['collar'] },
  },
  hoodie: {
    name: 'Hoodie',
    equip: 'jacket',
    size: [2, 3],
    grids: [[2, 2]],
    look: { color: 0x5a5a62, pieces: ['hood'] },
  },
  workJacket: {
    name: 'Work Jacket',
    equip: 'jacket',
    size: [2, 3],
    grids: [
      [2, 2],
      [2, 2],
    ],
    look: { color: 0x6b5a3a, pieces: ['jacket'] },
  },
  officerCoat: {
    name: 'Officer Coat',
    equip: 'jacket',
    size: [2, 3],
    grids: [
      [2, 2],
      [2, 2],
    ],
    look: { color: 'team-dark', pieces: ['officerCoat'] },
  },
  policeJacket: {
    name: 'Police Jacket',
    equip: 'jacket',
    size: [2, 3],
    grids: [
      [2, 2],
      [2, 1],
    ],
    look: { color: 0x1f2f4f, pieces: ['jacket', 'badge'] },
  },
  apron: { name: 'Apron', equip: 'vest', size: [2, 2], grids: [[2, 1]], look: { pieces: ['apron'] } },
  chestRig: {
    name: 'Chest Rig',
    equip: 'vest',
    size: [3, 3],
    grids: [[4, 2]],
    look: { pieces: ['lightVest', 'pouches'] },
  },
  plateCarrier: {
    name: 'Plate Carrier',
    equip: 'vest',
    size: [3, 3],
    grids: [
      [2, 2],
      [2, 2],
    ],
    look: { pieces: ['vest', 'pouches'] },
    protection: {
      durability: 40,
      coverage: 0.7,
      zones: ['thorax', 'stomach'],
      resist: { melee: 0.15, thrown: 0.15 },
    },
    inserts: [
      { id: 'front', label: 'Front plate', accepts: 'plate', facing: 'front' },
      { id: 'back', label: 'Back plate', accepts: 'plate', facing: 'back' },
    ],
  },
  kevlarVest: {
    name: 'Kevlar Vest',
    equip: 'vest',
    size: [3, 3],
    grids: [[2, 1]],
    look: { pieces: ['lightVest'] },
    protection: {
      durability: 150,
      coverage: 0.8,
      zones: ['thorax', 'stomach'],
      resist: { bullet: 0.1, explosion: 0.2, melee: 0.3, thrown: 0.4 },
      ammo: { ammo9: 0.8, ammo38: 0.8, ammo357: 0.55, ammo12g: 0.5 },
      speed: 0.99,
    },
  },
  heavyArmor: {
    name: 'Heavy Armor',
    equip: 'vest',
    size: [3, 4],
    grids: [[2, 2]],
    look: { pieces: ['heavyArmor', 'shoulderPlates'] },
    protection: {
      durability: 450,
      coverage: 1,
      zones: { neck: 0.8, thorax: 1, stomach: 1, arms: 0.9, legs: 0.7 },
      resist: { bullet: 0.68, explosion: 0.6, melee: 0.6, thrown: 0.7, crush: 0.3 },
      speed: 0.92,
    },
  },
  knightArmor: {
    name: 'Knight Armor',
    equip: 'vest',
    size: [3, 4],
    restricted: true,
    look: { color: 0xb8bcc2, pieces: ['heavyArmor', 'shoulderPlates'] },
    protection: {
      durability: 400,
      coverage: 1,
      zones: { head: 1, neck: 1, thorax: 1, stomach: 1, arms: 1, legs: 1 },
      resist: { bullet: 0.05, explosion: 0.1, melee: 0.9, thrown: 0.85 },
      speed: 0.85,
    },
  },
});

/** Trousers, shoes, gloves and backpacks. */
export const LOWER_CLOTHING = clothing({
  jeans: {
    name: 'Jeans',
    equip: 'pants',
    size: [2, 3],
    grids: [
      [1, 2],
      [1, 2],
    ],
    look: { color: 0x34405a },
  },
  shorts: {
    name: 'Shorts',
    equip: 'pants',
    size: [2, 2],
    grids: [[1, 2]],
    look: { color: 0x7a6a4a, short: true },
  },
  cargoPants: {
    name: 'Cargo Pants',
    equip: 'pants',
    size: [2, 3],
    grids: [
      [1, 2],
      [1, 2],
      [2, 2],
    ],
    look: { color: 0x4d5536 },
  },
  sneakers: { name: 'Sneakers', equip: 'shoes', size: [2, 2], look: { color: 0xd8d4cc } },
  boots: { name: 'Boots', equip: 'shoes', size: [2, 2], look: { color: 0x3a2a1c } },
  workGloves: { name: 'Work Gloves', equip: 'gloves', size: [1, 1], look: { color: 0x8a6a3a } },
  tacticalGloves: { name: 'Tactical Gloves', equip: 'gloves', size: [1, 1], look: { color: 0x2a2c30 } },
  daypack: {
    name: 'Daypack',
    equip: 'backpack',
    size: [3, 3],
    grids: [[4, 4]],
    look: { color: 0x3d5a80, pieces: ['daypack'] },
  },
  medicBag: {
    name: 'Medic Bag',
    equip: 'backpack',
    size: [3, 3],
    grids: [[4, 3]],
    look: { pieces: ['medicPack'] },
  },
  ammoPack: {
    name: 'Ammo Pack',
    equip: 'backpack',
    size: [3, 3],
    grids: [[4, 4]],
    look: { pieces: ['ammoPack'] },
  },
  hikingPack: {
    name: 'Hiking Pack',
    equip: 'backpack',
    size: [4, 4],
    grids: [[5, 6]],
    look: { color: 0x6a8f3a, pieces: ['hikingPack'] },
  },
  duffel: {
    name: 'Duffel Bag',
    equip: 'backpack',
    size: [5, 4],
    grids: [[8, 10]],
    look: { color: 0x2a2c30, pieces: ['duffel'] },
  },
});

interface PlateRow extends Pick<PlateDefinition, 'name' | 'color'> {
  readonly protection: Omit<WornProtection, 'coverage' | 'zones'>;
}

/** Armour plates for plate carriers, by protection level. */
export const PLATES = mapRows(
  {
    plateL1: {
      name: 'Plate · Level I',
      color: 0x6a7a5a,
      protection: {
        durability: 120,
        resist: { bullet: 0.05, explosion: 0.25, melee: 0.5, thrown: 0.6 },
        ammo: { ammo9: 0.85, ammo38: 0.85, ammo357: 0.5, ammo12g: 0.5, ammo556: 0.1, ammo762: 0.05 },
        speed: 0.995,
      },
    },
    plateL2: {
      name: 'Plate · Level II',
      color: 0x5a6a7a,
      protection: {
        durability: 160,
        resist: { bullet: 0.15, explosion: 0.3, melee: 0.6, thrown: 0.7 },
        ammo: { ammo9: 0.95, ammo38: 0.95, ammo357: 0.85, ammo12g: 0.8, ammo556: 0.25, ammo762: 0.15 },
        speed: 0.99,
      },
    },
    plateL3: {
      name: 'Plate · Level III',
      color: 0x4a4f55,
      protection: {
        durability: 220,
        resist: { bullet: 0.5, explosion: 0.4, melee: 0.7, thrown: 0.8 },
        ammo: {
          ammo9: 0.98,
          ammo38: 0.98,
          ammo357: 0.95,
          ammo12g: 0.9,
          ammo556: 0.75,
          ammo762: 0.5,
          ammo50: 0.1,
        },
        speed: 0.98,
      },
    },
    plateL4: {
      name: 'Plate · Level IV',
      color: 0x2e3236,
      protection: {
        durability: 300,
        resist: { bullet: 0.7, explosion: 0.5, melee: 0.75, thrown: 0.85 },
        ammo: {
          ammo9: 0.98,
          ammo38: 0.98,
          ammo357: 0.98,
          ammo12g: 0.95,
          ammo556: 0.9,
          ammo762: 0.8,
          ammo50: 0.3,
        },
        speed: 0.97,
      },
    },
  } satisfies Record<string, PlateRow>,
  ({ name, color, protection }: PlateRow): PlateDefinition => ({
    kind: 'plate',
    name,
    color,
    fits: 'plate',
    size: [2, 2],
    protection: { coverage: 0.8, zones: ['thorax'], ...protection },
  }),
);
