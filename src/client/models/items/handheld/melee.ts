import { BLACK, BRASS, BRIGHT, GUNMETAL, SIGNAL_RED } from '../../meshBuilder/colors.ts';
import { ItemMeshBuilder } from '../../meshBuilder/itemMeshBuilder.ts';
import { rect } from '../../meshBuilder/solids.ts';

/** Ground steel. */
const BLADE = 0xc9ced2;
const KEEN = 0xeef1f3;

export function knife(): ItemMeshBuilder {
  const piece = new ItemMeshBuilder()
    .plate(BLACK, 26, 6, [
      ...[-26, -14, -10, -16, 10, -12.5, 30, -16, 50, -12.5, 75, -17],
      ...[85, -12, 84, 14, 70, 17, 20, 14.5, -26, 16.5],
    ])
    .plate(GUNMETAL, 16, 3, [-36.5, -25, -28, -27, -23, -20, -23, 22, -29, 25, -36, 21])
    .plate(BLADE, 7, 3.4, [-34, -12, -170, -12, -205, -4, -235, 16, -200, 17.5, -180, 20, -34, 20])
    .plate(BRIGHT, 7.6, 0, [-60, 9, -165, 9, -160, 12.5, -60, 12.5]);
  for (const z of [-12, 12, 36, 60]) piece.across(BRIGHT, z, 0, [-13.6, 0, -13.6, 3, 13.6, 3, 13.6, 0]);
  return piece;
}

export function bat(): ItemMeshBuilder {
  const piece = new ItemMeshBuilder()
    .round(
      0xc59a64,
      0,
      [
        ...[-710, 0, -708, 22, -698, 32.5, -680, 36, -540, 35.5, -420, 31],
        ...[-300, 23.5, -200, 19, -120, 17.5, -120, 0],
      ],
      10,
    )
    .round(0x3f3a36, 0, [-130, 0, -130, 17.5, -127, 18.8, 155, 17, 155, 0], 10)
    .round(0xb98c57, 0, [150, 16.5, 158, 26, 174, 27, 181, 20, 182, 0], 10)
    .round(SIGNAL_RED, 0, [-585, 35, -584, 36.8, -550, 36.4, -549, 35], 10)
    .round(0xe8e4da, 0, [-535, 34.5, -534, 36.2, -526, 36, -525, 34.5], 10);
  for (const z of [-100, -50, 0, 50, 100]) {
    piece.round(0x59524c, 0, [z, 16, z + 1, 19.2, z + 6, 19.2, z + 7, 16], 10);
  }
  return piece;
}

/** The katana's upward curve at z. */
const rise = (z: number): number => 0.000055 * Math.max(0, -50 - z) ** 2;

export function katana(): ItemMeshBuilder {
  const along = [-50, -200, -350, -500, -620, -700];
  const line = (height: number) => along.flatMap((z) => [z, height + rise(z)]);
  const back = (height: number) => along.toReversed().flatMap((z) => [z, height + rise(z)]);
  const piece = new ItemMeshBuilder()
    .plate(BLADE, 7.5, 3.6, [...line(19), -762, 19 + rise(-762), -745, -2 + rise(-745), ...back(-11)])
    // The temper line.
    .plate(KEEN, 8, 0, [...line(2), ...back(5)])
    .round(BRASS, 2, [-52, 0, -52, 40, -49, 45, -42, 45, -39, 40, -39, 0], 12)
    .plate(BRASS, 13, 3, rect(-70, -14, -50, 21))
    .plate(0x2c2d38, 28, 7, [-40, -17, 80, -14.5, 195, -18, 195, 18, 80, 15.5, -40, 19])
    .plate(BRASS, 30, 4, rect(190, -19, 202, 19));
  // Handle wrap, with diamond-shaped gaps.
  for (let i = 0; i < 8; i++) {
    const z = -22 + i * 27.5;
    piece.patches(14, [z, 0, z + 8, -7.5, z + 16, 0, z + 8, 7.5], 0xd8d0b0);
  }
  return piece;
}
