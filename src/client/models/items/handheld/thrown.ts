import { BRASS, BRIGHT, GUNMETAL, OLIVE, STEEL } from '../../meshBuilder/colors.ts';
import { ItemMeshBuilder } from '../../meshBuilder/itemMeshBuilder.ts';
import { hoop, plate, strap } from '../../meshBuilder/solids.ts';

/** The safety lever, from the fuse down the right side. */
const lever = (path: readonly number[], width: number) => plate(strap(path, 3), width, 0);

export const grenade = (): ItemMeshBuilder =>
  new ItemMeshBuilder()
    .upright(
      OLIVE,
      [
        ...[-56, 0, -56, 14, -46, 30, -30, 41.5, -26, 38.5, -18, 45, 0, 45.5, 4, 42.5],
        ...[11, 43.5, 28, 38, 32, 34, 46, 22, 54, 15, 56, 0],
      ],
      10,
    )
    .upright(BRASS, [12.5, 40, 13, 44.5, 18.5, 43.5, 19, 38], 10)
    .upright(STEEL, [48, 0, 48, 18, 64, 18, 68, 13, 80, 13, 82, 11, 82, 0])
    .add(lever([0, 82, 18, 82, 30, 68, 50, 30, 52, -2], 16), GUNMETAL, 0, 0, 0, 0, Math.PI / 2)
    .add(hoop(14, 6), BRIGHT, -26, 75);

export const smokeGrenade = (): ItemMeshBuilder =>
  new ItemMeshBuilder()
    .upright(
      0x98a4a2,
      [...[-90, 0, -90, 50, -85, 55.5, -79, 55.5, -75, 52], ...[45, 52, 50, 55.5, 56, 55.5, 62, 50, 66, 0]],
      12,
    )
    .upright(0xe3e7e1, [-34, 51, -33, 53.4, 8, 53.4, 9, 51], 12)
    .upright(0x5c6664, [16, 51, 17, 53.4, 25, 53.4, 26, 51], 12)
    .upright(STEEL, [62, 0, 62, 22, 75, 22, 79, 15, 88, 15, 88.5, 0])
    .add(lever([0, 88, 24, 88, 50, 70, 58.5, 45, 58.5, -20], 20), GUNMETAL, 0, 0, 0, 0, Math.PI / 2)
    .add(hoop(16, 6), BRIGHT, -34, 78);
