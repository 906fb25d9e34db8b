// Marksman and sniper rifles.
import { BLACK, BRIGHT, GUNMETAL, OLIVE, SAND, STEEL } from '../../meshBuilder/colors.ts';
import { ItemMeshBuilder } from '../../meshBuilder/itemMeshBuilder.ts';
import { rect } from '../../meshBuilder/solids.ts';
import { Gun } from './gun.ts';

/** Sand-coloured and slender, with a scope and a skeleton stock. */
export function dmr(): Gun {
  const gun = new Gun()
    .plate(SAND, 46, 3, [
      ...[-140, 2, -100, -2, -98, -14, -24, -14, -20, -2],
      ...[120, -2, 140, 12, 140, 30, -140, 30],
    ])
    .plate(GUNMETAL, 40, 3, [-140, 28, 140, 28, 140, 44, 120, 58, -140, 58])
    .plate(BLACK, 22, 3, rect(-130, 56, 100, 66))
    .port(20, -70, 34, 0, 52)
    .across(STEEL, 30, 44, [18, 0, 18, 6, 32, 6, 34, 4, 34, 0])
    .pins(46, -120, 12, 40, 8, 115, 12)
    .selector(23, 80, 12)
    .trigger(BLACK, 24, 82, -2)
    .grip(SAND, 77, -2, 32)
    .plate(SAND, 46, 10, [-400, 12, -385, 4, -150, 4, -138, 10, -138, 48, -400, 48])
    .round(STEEL, 32, [
      ...[-710, 0, -710, 13.5, -708, 15.5, -640, 15.5, -636, 10],
      ...[-450, 10, -445, 13, -390, 13, -390, 0],
    ])
    .bore(32, -710, 7)
    .plate(BLACK, 32, 4, [-88, 0, -34, 0, -37, -50, -45, -108, -96, -115, -92, -50])
    .patches(16, [-78, -24, -50, -24, -58, -92, -82, -96], GUNMETAL)
    .plate(SAND, 36, 6, [135, 40, 340, 15, 340, -55, 315, -55, 300, -42, 160, -6, 135, -4], 0, [
      [200, 6, 305, -4, 305, -28, 205, -6],
    ])
    .plate(BLACK, 34, 6, [165, 34, 175, 44, 260, 36, 270, 20])
    .plate(BLACK, 38, 3, [338, 16, 347, 12, 347, -50, 338, -56]);
  for (const z of [-370, -315, -260, -205]) gun.patches(23, [z, 22, z + 30, 22, z + 38, 34, z + 8, 34]);
  for (const z of [-695, -675, -655]) gun.patches(14.6, rect(z - 5, 27, z + 5, 37));
  return gun;
}

/** The built-in scope; an optic attachment replaces it. */
export const dmrScope = (): Gun =>
  new Gun().scope(98, { from: -220, to: 110, tube: 18, bell: 28, foot: 64, rings: [-90, 50] });

/** A heavy bolt-action rifle: thick barrel, large muzzle brake, folded bipod. */
export function sniper50(): Gun {
  const gun = new Gun()
    .plate(OLIVE, 62, 6, [-150, 0, -140, -2.5, 140, -2.5, 150, 6, 150, 30, -150, 30])
    .plate(GUNMETAL, 50, 9, [-150, 29, 150, 29, 150, 50, 140, 62.5, -150, 62.5])
    .plate(BLACK, 26, 3, rect(-140, 60, 120, 70))
    .patch(25, rect(-90, 34, 20, 51))
    .patch(-25, [-110, 36, -30, 36, -24, 48, -104, 48], BLACK)
    .pins(62, -110, 12, 110, 12)
    .trigger(BLACK, 22, 84, -2.5)
    .grip(OLIVE, 78, -2.5, 34)
    .plate(OLIVE, 50, 10, [-510, 16, -470, 5, -160, 3, -148, 8, -148, 50, -510, 46])
    .round(STEEL, 35, [-890, 0, -890, 15.5, -600, 18, -560, 21, -500, 21, -500, 0], 10)
    // The muzzle brake, with side vents.
    .plate(GUNMETAL, 55, 8, [
      ...[-960, 24, -945, 12.5, -890, 12.5, -880, 20],
      ...[-880, 50, -890, 57.5, -945, 57.5, -960, 46],
    ])
    .patches(27.5, rect(-940, 24, -925, 46))
    .patches(27.5, rect(-912, 24, -897, 46))
    .bore(35, -960, 9.5)
    .plate(BLACK, 50, 3, rect(-510, -6, -475, 20))
    .scope(98, { from: -240, to: 125, tube: 21, bell: 34, foot: 66, rings: [-100, 60] })
    .plate(BLACK, 44, 5, [-86, 0, -34, 0, -36, -70, -88, -74])
    .patches(22, [-78, -18, -44, -18, -44, -58, -78, -60], GUNMETAL)
    .plate(OLIVE, 44, 8, [145, 36, 200, 12, 375, 12.5, 375, -52.5, 340, -52.5, 220, -30, 145, -2])
    .plate(BLACK, 40, 7, [200, 12, 210, 37.5, 310, 37.5, 320, 12])
    .plate(BLACK, 46, 4, [373, 12.5, 385, 9, 385, -49, 373, -52.5]);
  for (const x of [-16, 16]) {
    gun
      .round(BLACK, 4, [-740, 0, -740, 6.5, -490, 6.5, -490, 0], 6, x)
      .plate(GUNMETAL, 14, 3, rect(-755, -4, -735, 12), x);
  }
  for (const z of [-460, -400, -340, -280, -220]) gun.patches(25, rect(z, 22, z + 36, 34));
  return gun;
}

/** The heavy rifle's bolt handle. */
export const sniperBolt = (): ItemMeshBuilder =>
  new ItemMeshBuilder()
    .across(BRIGHT, 0, 0, [-6, 0, -6, 6.8, 44, 6.8, 44, 0])
    .across(BLACK, 0, 0, [36, 0, 38, 9, 50, 16, 62, 9, 64, 0], 8);
