// Four rifles with distinct silhouettes: magazine, stock and top line differ.
import { BLACK, GUNMETAL, HOLE, OLIVE, STEEL, WALNUT, WOOD } from '../../meshBuilder/colors.ts';
import { rect } from '../../meshBuilder/solids.ts';
import { Gun } from './gun.ts';

/** Long, with olive furniture and a short straight magazine. */
export function fal(): Gun {
  const gun = new Gun()
    .plate(GUNMETAL, 42, 3, [-150, 22, 150, 22, 150, 38, 100, 62.5, -150, 62.5])
    .plate(GUNMETAL, 48, 3, [
      ...[-150, 24, -150, 8, -95, 2, -92, -14, -26, -14],
      ...[-22, -2.5, 130, -2.5, 150, 10, 150, 24],
    ])
    .plate(BLACK, 44, 2, [128, 40, 146, 36, 152, 26, 152, 10, 146, 6])
    .port(21, -75, 34, 5, 54)
    // The charging handle and its slot.
    .patch(-21, rect(-135, 49, -20, 55))
    .across(BLACK, -120, 52, [-34, 0, -34, 5, -32, 6.5, -20, 6.5, -20, 0])
    .pins(48, -130, 14, 45, 10, 125, 12)
    .selector(24, 84, 10)
    .trigger(GUNMETAL, 28, 82, -2.5)
    .grip(OLIVE, 77, -2.5)
    .plate(OLIVE, 50, 9, [-420, 15, -400, 10, -160, 5, -150, 10, -150, 50, -160, 55, -420, 52])
    .plate(BLACK, 46, 8, [-424, 16, -416, 16, -416, 51, -424, 51])
    .round(STEEL, 35, [-650, 0, -650, 12.5, -648, 14.5, -590, 14.5, -586, 11, -410, 11, -410, 0])
    .patches(13.6, rect(-640, 32.5, -604, 37.5))
    .bore(35, -650, 6.5)
    .frontSight(-400, 60, 94, 105)
    .rearSight(80, 63, 93)
    .plate(BLACK, 34, 4, [-89, 0, -30, 0, -37, -50, -44, -104, -96, -110, -93, -50])
    .patches(17, [-78, -20, -50, -20, -58, -90, -82, -94], GUNMETAL)
    .plate(GUNMETAL, 38, 3, [-98, -102, -41, -96, -42, -106, -99, -112])
    .plate(OLIVE, 38, 7, [145, 12.5, 320, 12.5, 320, -52.5, 300, -52.5, 200, -30, 165, -18, 145, -2])
    .plate(BLACK, 40, 4, [318, 12.5, 327, 10.5, 330, -20, 327, -50.5, 318, -52.5]);
  for (const z of [-390, -350, -310, -270]) gun.patches(25, rect(z, 29, z + 27, 38));
  for (const z of [-60, -30, 0, 30]) gun.plate(BLACK, 30, 1, rect(z, 58, z + 12, 64));
  return gun;
}

/** Short, with wooden furniture, a gas tube on top and a curved magazine. */
export function ak(): Gun {
  const magazine = [-58, 4, -62, -40, -73, -80, -93, -120, -122, -156];
  const gun = new Gun()
    .plate(GUNMETAL, 44, 3, [-150, 2, -100, -2.5, 130, -2.5, 150, 4, 150, 45, -150, 45])
    .plate(GUNMETAL, 38, 8, [-110, 44, 146, 44, 140, 56, 125, 62.5, -110, 62.5])
    .plate(BLACK, 34, 3, rect(-155, 20, -110, 70))
    .port(22, -85, 28, 0, 43)
    // The long safety lever.
    .patch(22.4, [-15, 20, 70, 16, 78, 20, 75, 27, -15, 27], STEEL)
    .patch(-22, [-60, 8, 10, 8, 14, 12, 14, 22, -60, 22], BLACK)
    .pins(44, -120, 12, 50, 8, 95, 12)
    .trigger(GUNMETAL, 20, 82, -2.5)
    .grip(WALNUT, 77, -2.5, 32)
    .plate(WOOD, 50, 11, [-370, 16, -350, 8, -170, 5, -150, 10, -150, 50, -370, 46])
    .round(WOOD, 62, [-350, 0, -350, 12, -340, 15.5, -200, 15.5, -190, 12, -190, 0])
    .round(STEEL, 65, [-415, 0, -415, 9, -155, 9, -155, 0])
    .plate(BLACK, 24, 3, [-430, 22, -395, 22, -385, 74, -415, 74])
    .round(STEEL, 14, [-500, 0, -500, 3, -370, 3, -370, 0], 4)
    .round(STEEL, 35, [-550, 0, -550, 12.5, -548, 14.5, -515, 14.5, -512, 11, -360, 11, -360, 0])
    .bore(35, -550, 7)
    .frontSight(-402, 76, 94, 105)
    .rearSight(80, 63, 93)
    .strap(BLACK, 32, 54, magazine)
    .strap(GUNMETAL, 34.5, 18, magazine.slice(2))
    .plate(WOOD, 37, 8, [145, 32, 190, 22, 325, 5, 325, -58, 300, -56, 200, -22, 145, 0])
    .plate(STEEL, 37, 2, [323, 6, 330, 4, 330, -58, 323, -59]);
  for (const z of [-20, 10, 40]) gun.plate(BLACK, 36, 7, rect(z, 50, z + 8, 64.5));
  return gun;
}

/** Black, with a flat rail, a triangular front sight and a collapsible stock. */
export function m4(): Gun {
  const furniture = 0x454c54;
  const gun = new Gun()
    .plate(GUNMETAL, 42, 3, [-150, 26, 130, 26, 150, 32, 150, 52, 130, 62.5, -150, 62.5])
    .plate(GUNMETAL, 46, 3, [
      ...[-150, 27, -145, 12, -100, 2, -97, -24, -30, -18],
      ...[-20, 1, 120, -2.5, 150, 12, 150, 27],
    ])
    .plate(BLACK, 30, 4, rect(-170, 64, 110, 78))
    .across(GUNMETAL, 78, 44, [15, 0, 15, 9, 30, 9, 32, 7, 32, 0])
    .plate(BLACK, 50, 3, rect(128, 52, 146, 60))
    .port(21, -75, 34, -5, 52)
    .patch(-23, [-85, -14, -45, -10, -40, 8, -85, 8], BLACK)
    .pins(46, -125, 16, 50, 12, 120, 12)
    .selector(23, 78, 12)
    .trigger(GUNMETAL, 24, 80, 0)
    .grip(furniture, 77, -1.5, 31)
    // The handguard widens towards its retaining ring.
    .round(furniture, 31, [-350, 0, -350, 22, -345, 24.5, -180, 26.5, -180, 0])
    .round(BLACK, 31, [-180, 0, -180, 23, -150, 28.5, -148, 0])
    .round(STEEL, 35, [-480, 0, -480, 11.5, -478, 13.5, -442, 13.5, -438, 9.5, -340, 9.5, -340, 0])
    .patches(12.7, rect(-473, 33, -448, 37))
    .bore(35, -480, 6.5)
    .plate(BLACK, 18, 3, [-385, 22, -352, 22, -345, 60, -362, 90, -372, 90, -380, 55])
    .frontSight(-367, 88, 94, 105)
    .rearSight(80, 78, 93)
    .plate(STEEL, 30, 4, [
      ...[-90, 0, -34, 0, -37, -60, -49, -112, -63, -148],
      ...[-117, -142, -103, -100, -92, -50],
    ])
    .plate(BLACK, 33, 3, [-119, -139, -61, -145, -64, -154, -122, -148])
    .round(BLACK, 18, [148, 0, 148, 19, 156, 14.5, 270, 14.5, 270, 0])
    .plate(furniture, 34, 6, [210, 32, 345, 34, 345, -57.5, 325, -57.5, 300, -30, 225, 0, 210, 4], 0, [
      [285, -8, 325, -3, 325, -28, 310, -28],
    ])
    .plate(BLACK, 36, 2, [342, 34, 347.5, 30, 347.5, -52, 342, -57.5]);
  for (const z of [-220, -190, -160, -130]) gun.plate(STEEL, 36, 1, rect(z - 6, 55.5, z + 6, 63.5));
  for (const z of [-330, -300, -270, -240, -210]) gun.patches(23.7, rect(z, 22, z + 14, 27));
  return gun;
}

/** An old service rifle: full-length walnut stock and a perforated barrel shroud. */
export function rifle(): Gun {
  const metal = 0x5a5f52;
  const gun = new Gun()
    .plate(metal, 48, 5, [-150, 4, -100, -2.5, 150, -2.5, 150, 40, 110, 62.5, -150, 62.5])
    .plate(BLACK, 20, 3, rect(95, 50, 118, 63))
    .port(24, -80, 34, 20, 50)
    .patch(-24, [-90, 30, 60, 30, 60, 34, -90, 34], BLACK)
    .pins(48, -120, 14, 40, 10, 115, 14)
    .selector(24, 82, 12)
    .trigger(BLACK, 24, 84, -2.5)
    .grip(WALNUT, 78, -2.5)
    .plate(WALNUT, 50, 9, [-390, 14, -370, 8, -170, 5, -150, 8, -150, 36, -390, 36])
    .round(metal, 36, [-395, 0, -395, 19, -393, 21, -152, 21, -150, 0])
    .round(STEEL, 35, [-590, 0, -590, 11.5, -588, 13, -545, 13, -540, 9, -390, 9, -390, 0])
    .bore(35, -590, 6.5)
    // The bayonet lug.
    .plate(STEEL, 10, 2.5, [-470, 14, -430, 14, -420, 28, -475, 28])
    .frontSight(-380, 64, 94, 105)
    .rearSight(80, 63, 93)
    .strap(BLACK, 34, 50, [-58, 2, -60, -40, -66, -80, -77, -120, -93, -159])
    .patches(17, [-68, -20, -48, -20, -58, -90, -76, -94], metal)
    .plate(WALNUT, 39, 9, [145, 36, 165, 30, 200, 10, 325, 10, 325, -60, 305, -60, 210, -28, 145, -2])
    .plate(STEEL, 38, 2, [322, 10.5, 330, 8, 330, -60, 322, -61]);
  for (const z of [-370, -335, -300, -265, -230, -195]) gun.plate(HOLE, 8, 0, rect(z, 50, z + 20, 55.8));
  return gun;
}
