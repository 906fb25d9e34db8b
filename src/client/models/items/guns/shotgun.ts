import { BLACK, BRASS, GUNMETAL, SIGNAL_RED, STEEL, WOOD } from '../../meshBuilder/colors.ts';
import { ItemMeshBuilder } from '../../meshBuilder/itemMeshBuilder.ts';
import { block, rect } from '../../meshBuilder/solids.ts';
import { Gun } from './gun.ts';

/** Barrel over a tube magazine, wooden furniture, and spare shells on the side. */
export function shotgun(): Gun {
  const gun = new Gun()
    .plate(GUNMETAL, 45, 6, [-100, -15, 70, -15, 100, -8, 100, 26, 75, 45, -90, 45, -100, 40])
    .port(22.5, -70, 14, 0, 34)
    .pins(45, 30, -4, 75, 4)
    .trigger(BLACK, 28, 82, -15)
    .round(STEEL, 32, [-645, 0, -645, 12.5, -643, 14, -95, 14, -95, 0])
    .bore(32, -645, 10.5)
    .round(BLACK, 4, [-525, 0, -525, 8, -518, 13, -500, 13, -497, 12, -95, 12, -95, 0])
    .plate(GUNMETAL, 12, 3, rect(-505, 0, -480, 42))
    .plate(BRASS, 5, 0, [-638, 44, -622, 44, -627, 56, -633, 56])
    .add(block(4, 18, 108, 1), BLACK, -23.5, 12, -21)
    // Grip and stock are one piece of wood.
    .plate(WOOD, 38, 8, [
      ...[90, 22, 130, 6, 160, 0, 300, 2.5, 300, -62.5, 270, -64, 185, -48],
      ...[150, -52, 128, -82, 104, -84, 94, -74, 100, -46, 85, -12],
    ])
    .plate(BLACK, 40, 4, [298, 3, 310, 0, 310, -60, 298, -63]);
  for (const z of [-60, -34, -8, 18]) {
    gun
      .upright(SIGNAL_RED, [-12, 0, -12, 9.5, 30, 9, 30, 0], 6, -30.5, z)
      .upright(BRASS, [-14, 0, -14, 8.8, -13, 9.8, -5, 9.8, -5, 0], 6, -30.5, z);
  }
  return gun;
}

/** The sliding fore-end, centred on its own origin. */
export function pump(): ItemMeshBuilder {
  const fore = new ItemMeshBuilder().plate(WOOD, 40, 9, [
    ...[-70, -12, -58, -20, 58, -20, 70, -12],
    ...[70, 14, 60, 20, -60, 20, -70, 14],
  ]);
  for (const z of [-42, -21, 0, 21, 42]) fore.patches(20, rect(z - 4, -12, z + 4, 10), 0x5e3719);
  return fore;
}
