import type { CharacterState } from '#simulation/characters/characterState.ts';
import { BLACK, BRASS, BRIGHT, HOLE, OLIVE, SIGNAL_RED, STEEL, WOOD } from '../../meshBuilder/colors.ts';
import { ItemMeshBuilder } from '../../meshBuilder/itemMeshBuilder.ts';
import { disc, rect } from '../../meshBuilder/solids.ts';
import { Gun } from './gun.ts';

const AXIS = 75;
/** X and y of the eye when aiming. */
const EYE = [-87.5, 162.5] as const;

/** A shoulder-fired tube; its sight is offset to the eye position. */
export function rpg(): Gun {
  const [x, y] = EYE;
  const gun = new Gun()
    .round(
      OLIVE,
      AXIS,
      [
        ...[-580, 34, -580, 45, -560, 47, -545, 42, 380, 42, 460, 50],
        ...[515, 57.5, 520, 55.5, 520, 48, 440, 40],
      ],
      10,
    )
    .add(disc(44, 10), HOLE, 0, AXIS, 470, 0, Math.PI)
    .add(disc(36, 10), HOLE, 0, AXIS, -572)
    .round(WOOD, AXIS, [-130, 0, -130, 47, -126, 51, 86, 51, 90, 47, 90, 0], 10)
    .plate(BLACK, 30, 3, rect(-40, 16, 90, 36))
    .plate(BLACK, 30, 3, rect(-250, 24, -195, 40))
    .grip(BLACK, 30, 17, 34, 90)
    .plate(WOOD, 34, 7, [-246, 30, -200, 30, -205, -10, -212, -52, -246, -55, -242, -20])
    .trigger(BLACK, -18, 34, 16)
    .strap(0x8a7a52, 22, 5, [300, 30, 200, -12, 50, -30, -100, -20, -300, 32], 18)
    .plate(BRIGHT, 12, 0, rect(-455, 115, -447, 130))
    // The sight's arm, frame and reticle.
    .plate(BLACK, 50, 3, rect(-140, 100, -100, 125), -50)
    .plate(BLACK, 56, 4, [-150, y - 50, -80, y - 50, -90, y - 26, -140, y - 26], x)
    .plate(SIGNAL_RED, 2.5, 0, rect(-118, y - 26, -115, y), x);
  for (const side of [x - 25, x + 25]) {
    gun.plate(BLACK, 6, 1.5, [-145, y - 30, -85, y - 30, -95, y + 26, -135, y + 26], side);
  }
  for (const z of [-90, -45, 0, 45]) gun.round(0x6e4222, AXIS, [z, 50, z, 52.2, z + 6, 52.2, z + 6, 50], 10);
  for (const z of [-400, 300]) gun.round(STEEL, AXIS, [z, 40, z, 45, z + 14, 45, z + 14, 40], 10);
  return gun;
}

/** The loaded rocket, in the mouth of the tube. */
export const warhead = (): ItemMeshBuilder =>
  new ItemMeshBuilder()
    .round(
      0x7c8a55,
      AXIS,
      [-920, 0, -915, 9, -860, 32, -720, 73, -700, 75, -680, 70, -620, 34, -560, 30, -560, 0],
      10,
    )
    .round(STEEL, AXIS, [-920, 0, -917, 9.5, -882, 24.5, -880, 0], 10)
    .round(BRASS, AXIS, [-710, 74.5, -705, 77, -695, 77, -690, 73.5], 10);

/** Whether the rocket is in the tube: while one is loaded, and from the middle of a reload. */
export function isRocketIn({ item, reloadT }: Pick<CharacterState, 'item' | 'reloadT'>): boolean {
  const reloadTime = item.def.kind === 'gun' ? item.def.reloadTime : 0;
  return (item.ammo ?? 0) > 0 || (reloadT > 0 && reloadT < reloadTime / 2);
}
