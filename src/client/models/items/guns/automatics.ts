import { BLACK, BRASS, GUNMETAL, HOLE, OLIVE, STEEL } from '../../meshBuilder/colors.ts';
import { rect } from '../../meshBuilder/solids.ts';
import { Gun } from './gun.ts';

/** A compact gun with a stick magazine and a wire stock. */
export function smg(): Gun {
  const gun = new Gun()
    .plate(GUNMETAL, 45, 7, [-160, 22.5, 80, 22.5, 80, 50, 70, 57.5, -150, 57.5, -160, 50])
    .plate(BLACK, 38, 3, [-125, 24, -120, -12, -45, -12, -35, 2.5, 70, 2.5, 80, 10, 80, 24])
    .port(22.5, -100, 34, -40, 50)
    .patch(-22.5, rect(-145, 43, -30, 49))
    .across(STEEL, -128, 46, [-36, 0, -36, 5, -34, 7, -20, 7, -20, 0])
    .pins(38, -105, 8, 20, 14)
    .selector(19, 40, 14)
    .trigger(BLACK, -12, 34, 2.5)
    .grip(BLACK, 30, 2.5, 33, 90)
    .round(STEEL, 35, [-260, 0, -260, 9.5, -258, 11, -200, 11, -196, 15.5, -160, 15.5, -160, 0])
    .bore(35, -260, 5.5)
    .frontSight(-147, 56, 73, 79)
    .rearSight(55, 57, 71.5)
    .plate(STEEL, 28, 3, [-103, 0, -64, 0, -74, -146, -110, -149])
    .plate(BLACK, 32, 3, [-113, -142, -70, -139, -71, -149, -114, -152])
    .plate(BLACK, 42, 4, [212, 15, 230, 12, 230, -32, 212, -35]);
  for (const x of [-16.5, 16.5]) gun.strap(BLACK, 7, 7, [75, 12, 200, 4, 225, 0], x);
  for (const y of [-40, -62, -84, -106]) gun.patches(14, rect(-94, y, -84, y + 6));
  for (const z of [-60, -40, -20, 0, 20]) gun.plate(BLACK, 26, 0, rect(z, 55, z + 7, 58.4));
  return gun;
}

/** Belt-fed from a side box, with a folded bipod. */
export function lmg(): Gun {
  const gun = new Gun()
    .plate(GUNMETAL, 52, 5, [-190, 0, -170, -8, 130, -8, 150, 4, 150, 50, 140, 56, -190, 56])
    .plate(BLACK, 50, 6, [-125, 54, 85, 54, 80, 72, 50, 77, -105, 77])
    .patch(26, rect(-70, 12, 0, 30))
    .patches(26, [30, 26, 120, 26, 124, 31, 30, 31], BLACK)
    .pins(52, -160, 12, 50, 8, 125, 18)
    .trigger(BLACK, 22, 84, -8)
    .grip(BLACK, 78, -7, 34)
    .plate(BLACK, 50, 10, [-390, 12, -375, 3, -200, 3, -188, 10, -188, 46, -390, 42])
    .round(STEEL, 34, [-770, 0, -770, 12.5, -768, 15.5, -720, 18.5, -716, 12, -360, 12, -360, 0])
    .plate(GUNMETAL, 30, 7, [-530, 45, -370, 45, -370, 63, -385, 67, -515, 67, -530, 60])
    .bore(34, -770, 7)
    .frontSight(-620, 50, 94, 107)
    .rearSight(80, 68, 93)
    // The barrel's carrying handle.
    .strap(BLACK, 12, 8, [-300, 44, -295, 85, -285, 90, -200, 90], 12)
    .plate(OLIVE, 75, 6, [-125, -12, -15, -12, -15, -108, -22, -115, -118, -115, -125, -108], -12)
    .plate(OLIVE, 79, 3, rect(-129, -26, -11, -15), -12)
    .plate(BLACK, 78, 0, rect(-78, -46, -62, -24), -12)
    .plate(GUNMETAL, 44, 3, rect(-400, 2, -374, 34))
    .plate(BLACK, 40, 7, [145, 46, 170, 38, 305, 22, 305, -56, 280, -56, 200, -20, 145, -4])
    .plate(GUNMETAL, 44, 4, [303, 22, 315, 18, 315, -50, 303, -56.5]);
  for (const x of [-14, 14]) {
    gun
      .round(BLACK, 8, [-630, 0, -630, 5.5, -370, 5.5, -370, 0], 6, x)
      .plate(GUNMETAL, 14, 3, rect(-640, -2, -624, 16), x);
  }
  for (const z of [-510, -480, -450, -420]) gun.plate(HOLE, 12, 0, rect(z, 60, z + 18, 67.6));
  // The ammunition belt.
  const belt = [-41, -4, -43, 10, -41, 24, -37, 38, -32, 51];
  for (let i = 0; i < belt.length; i += 2) {
    const round = [-105, 0, -92, 3.5, -88, 5.5, -48, 5.5, -48, 0];
    gun.round(BRASS, belt[i + 1] ?? 0, round, 6, belt[i] ?? 0);
  }
  return gun;
}
