import { BLACK, BRIGHT, GUNMETAL, HOLE, SIGNAL_RED, STEEL, WALNUT } from '../../meshBuilder/colors.ts';
import { ItemMeshBuilder } from '../../meshBuilder/itemMeshBuilder.ts';
import { disc, plate, rect } from '../../meshBuilder/solids.ts';
import { Gun } from './gun.ts';

/** A square slide over a polymer frame. */
export function glock(): Gun {
  const gun = new Gun()
    .plate(STEEL, 32, 4, [-155, 20.5, 35, 17.5, 35, 46, 28, 52.5, -145, 52.5, -155, 46])
    .plate(BLACK, 30, 3, [-130, 0, -125, -2, -50, -2, -45, 0, 20, 4, 38, 8, 36, 18.5, -130, 18.5])
    .patch(16, rect(-55, 36, -12, 50))
    .plate(BRIGHT, 22, 0, rect(-54, 46, -13, 53.2), 3)
    .trigger(BLACK, -50, -8, 1)
    .plate(BLACK, 30, 5, [
      ...[-14, 6, 30, 8, 38, 4, 30, -12, 42, -50, 52, -90, 48, -97],
      ...[6, -94, 4, -70, -3, -45, -1, -30, -10, -12],
    ])
    .patches(15, [8, -20, 26, -18, 42, -78, 14, -80], GUNMETAL)
    .plate(GUNMETAL, 32, 2, [2, -92.5, 50, -95.5, 51, -100, 0, -100])
    .add(disc(7), GUNMETAL, 0, 34, -155.2)
    .bore(34, -155.1, 4.8)
    .plate(BRIGHT, 3.5, 0, [-151, 52, -143, 52, -144, 64.5, -148, 64.5])
    .plates(BLACK, 6, 1, [22, 52, 32, 52, 31, 63.5, 25, 63.5], 6.8);
  for (const z of [4, 11, 18, 25]) gun.patches(16, [z, 21, z + 3, 21, z + 5, 46, z + 2, 46], GUNMETAL);
  return gun;
}

/** Long, dark and heavy, with a grip of walnut. */
export const revolver = (): Gun =>
  new Gun()
    .round(GUNMETAL, 35, [-230, 0, -230, 13, -228, 14.5, -36, 15.5, -36, 0], 10)
    // The underlug with the ejector rod.
    .plate(GUNMETAL, 20, 4, [-205, 14, -195, 8, -60, 4, -37, 0, -37, 36, -205, 36])
    .patches(10, [-180, 12, -70, 9, -70, 16, -180, 18], BLACK)
    .plate(BLACK, 14, 3, [-222, 47, -40, 54, 60, 62, 60, 71, -40, 71, -222, 64])
    .plate(GUNMETAL, 24, 3, [-37, -24, 42, -24, 42, -15, -37, -15])
    .plate(GUNMETAL, 24, 3, [-46, 8, -36, -24, -35, 66, -46, 66])
    .plate(GUNMETAL, 36, 6, [36, 71, 85, 66, 104, 45, 108, 10, 100, -12, 36, -24])
    .pins(36, 60, 0, 80, 35)
    .bore(35, -230, 6.5, 10)
    .trigger(BLACK, 2, 74, -22)
    .plate(WALNUT, 38, 9, [
      ...[66, -4, 110, 16, 120, 6, 116, -20, 132, -60, 142, -95],
      ...[136, -104, 100, -104, 94, -95, 96, -65, 80, -35],
    ])
    .patches(19, [104, -52, 112, -46, 118, -54, 110, -60], BRIGHT)
    .plate(STEEL, 11, 2.5, [92, 50, 98, 66, 112, 78, 118, 76, 108, 56, 104, 40])
    .plate(SIGNAL_RED, 4.5, 0, [-222, 62.5, -190, 64, -206, 80, -212, 80])
    .plates(BLACK, 4, 0, rect(50, 69, 60, 78.5), 4.8);

const BRIGHT_FRAME = 0x9aa0a5;

/** Very short, bright steel, with a rubber grip. */
export const snubnose = (): Gun =>
  new Gun()
    .round(BRIGHT_FRAME, 35, [-113, 0, -113, 12.5, -111, 14, -30, 15, -30, 0], 10)
    .plate(BRIGHT_FRAME, 20, 4, [-100, 18, -92, 10, -31, 0, -31, 36, -100, 36])
    .plate(BRIGHT_FRAME, 16, 3, [-106, 46, -40, 52, 50, 56, 50, 66, -40, 64, -106, 57])
    .plate(BRIGHT_FRAME, 22, 3, rect(-32, -21, 36, -12.5))
    .plate(BRIGHT_FRAME, 22, 3, [-40, 6, -32, -20.5, -29, -20.5, -29, 58, -40, 58])
    .plate(BRIGHT_FRAME, 34, 6, [29, 66, 64, 62, 84, 44, 86, 10, 80, -10, 29, -20.5])
    .pins(34, 50, 0, 66, 30)
    .bore(35, -113, 6, 10)
    .trigger(BRIGHT_FRAME, -6, 60, -19)
    .plate(BLACK, 36, 8, [
      ...[52, -4, 86, 14, 97, 2, 94, -20, 106, -55, 110, -82],
      ...[102, -90, 70, -88, 70, -72, 74, -55, 62, -34],
    ])
    .patches(18, [82, -44, 89, -39, 94, -46, 87, -51], SIGNAL_RED)
    .plate(BLACK, 10, 2.5, [72, 45, 76, 58, 88, 68, 94, 66, 86, 48, 84, 36])
    .plate(BLACK, 4.5, 0, [-109, 55, -82, 57, -96, 72, -102, 72])
    .plates(BLACK, 4, 0, rect(40, 64.5, 50, 70.5), 4.8);

interface Drum {
  readonly radius: number;
  readonly length: number;
  readonly color: number;
}

export const DRUMS = {
  revolver: { radius: 38, length: 70, color: STEEL },
  snubnose: { radius: 33, length: 55, color: 0xb4babe },
} as const satisfies Record<string, Drum>;

/** The cylinder is built upright, so that it spins about its local y. Its front faces down. */
export function drum({ radius, length, color }: Drum): ItemMeshBuilder {
  const rim = Array.from({ length: 18 }, (_, i) => {
    const angle = (i / 18) * Math.PI * 2;
    const reach = i % 3 === 0 ? radius * 0.86 : radius;
    return [Math.cos(angle) * reach, Math.sin(angle) * reach];
  });
  const piece = new ItemMeshBuilder();
  piece.add(plate(rim.flat(), length, 3), color, 0, 0, 0, 0, 0, Math.PI / 2);
  for (let i = 0; i < 6; i++) {
    const angle = ((i + 0.5) / 6) * Math.PI * 2;
    const [x, z] = [Math.cos(angle) * radius * 0.64, Math.sin(angle) * radius * 0.64];
    piece.add(disc(radius * 0.22, 6), HOLE, x, -length / 2 - 0.3, z, -Math.PI / 2);
  }
  return piece;
}
