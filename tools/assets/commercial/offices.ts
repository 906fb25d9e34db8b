/*
 * Builds three office blocks from stacked plans: a banded tower over an arcade, a bank behind a
 * portico and a brick loft. In each one, front fixes the z of the street side and the other plans
 * are measured back from it. A storey block starts at the height where the one below ends, so
 * changing one height means moving whatever stands above it. The set-back upper floors leave
 * ledges, which are covered by decks or dressed with planting. Repeated window and glazing
 * settings sit in a shared object that single calls override.
 */
import { coolingUnit, railing } from '../buildings/details.ts';
import { wall } from '../buildings/facade.ts';
import { glassWalls } from '../buildings/glass.ts';
import { lettering } from '../buildings/lettering.ts';
import { cornice, deck, parapet, plan, soffit, stringCourse } from '../buildings/plan.ts';
import { skylight, stairHouse } from '../buildings/roofEquipment.ts';
import { gableRoof } from '../buildings/roofs.ts';
import { entrance, shopWindow, signBand } from '../buildings/shopfront.ts';
import { walls } from '../buildings/storeys.ts';
import { circle } from '../geometry/outline.ts';
import { lit } from '../geometry/shape.ts';
import { box, lathe, prism, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { lobby, tables } from './goods.ts';
import { hedge } from './planting.ts';

/** White bands and ribbon windows on round columns; the top storey is set back behind a garden. */
export const bandedOffice: DrawModel = (shape) => {
  const front = 5.2;
  const z = front - 5.6;
  const house = plan(11.2, 11.2, 0, z);
  // The ground floor leaves an arcade in front.
  const ground = plan(10.4, 8.8, 0, z - 1);
  // The ground floor's front is at z 3 and the floors above reach 5.2, which leaves an arcade 2.2
  // deep.
  walls(shape, ground, 0, 4.2, 'slate', {
    front: [
      shopWindow(-3.1, 0.3, 3.6, 3.4, { goods: lobby, frame: 'steel', panes: 2 }),
      entrance(0.2, 2.2, 3.7, 'orange', { leaves: 2, frame: 'orange', recess: 0.3, head: 2.5 }),
      shopWindow(3.3, 0.3, 3.2, 3.4, { goods: tables, frame: 'steel', panes: 2 }),
    ],
    left: { columns: 2, rows: 1, size: [2.4, 2], foot: 1.2, frame: 'steel', sill: false },
    right: { columns: 2, rows: 1, size: [2.4, 2], foot: 1.2, frame: 'steel', sill: false },
    plinth: 'stoneDark',
  });
  // Columns stand 0.7 behind the front edge and end at 4.2, where the overhanging floors begin.
  // The outline is shifted point by point, since the prism takes its position from it.
  repeat(4, -4.9, 4.9, (x) =>
    prism(
      shape,
      circle(0.26, 8).map(([a, b]) => [a + x, b + front - 0.7]),
      0,
      4.2,
      'white',
    ),
  );
  // Closes the underside of the upper floors, which is visible from inside the arcade.
  soffit(shape, house, 4.2, { color: 'trim', shade: 0.45 });
  // Shared by the main floors and the set-back storey, which replaces rows and bands.
  const glass = {
    bay: 1.6,
    posts: { width: 0.1, back: 0.2, paint: 'steel' },
    bands: { height: 1.2, back: 0, paint: lit('white', 0, 17, 0.9) },
    depth: 0.3,
    corner: 0.3,
    share: 2,
  } as const;
  glassWalls(shape, house, 4.2, 15.5, { ...glass, rows: 5 });
  // A coloured strip marks the stairs.
  box(shape, [3.6, 4.18, front + 0.05], [1.5, 17.02, 0.5], 'orange', { without: ['back'] });
  // Here the repeated value is a height: nine panes, 1.8 apart, just proud of the orange strip.
  repeat(9, 5.4, 19.8, (y) =>
    box(shape, [3.6, y, front + 0.32], [0.9, 0.7, 0.04], 'pane6', { without: ['back'] }),
  );
  parapet(shape, house, 19.7, 0.5, 'white', { coping: 'trim', deck: 'timberGrey' });
  // Rests 0.02 above the roof deck and ends at x 2.3, short of the stair strip that begins at
  // 2.85.
  hedge(shape, [-1.4, 19.72, front - 0.7], 7.4);
  // Set back 3.1 from the street but just 1.4 at the sides, so the garden lies mostly in front.
  const top = plan(8.4, 7.4, 0, z - 1.2);
  glassWalls(shape, top, 19.7, 3.2, { ...glass, rows: 1, bands: { height: 0.5, back: 0, paint: 'white' } });
  parapet(shape, top, 22.9, 0.3, 'white', { coping: 'trim' });
  coolingUnit(shape, [-2, 22.9, z - 2.4], 1.7);
  coolingUnit(shape, [0.2, 22.9, z - 2.4], 1.7);
  stairHouse(shape, [2.8, 22.9, z - 1.6], 'white');
};

/** A classical bank: four-column portico, offices above, copper dome. */
export const bank: DrawModel = (shape) => {
  const front = 4.4;
  const house = plan(11.2, 9.6, 0, front - 4.8);
  const stone = 'sand';
  walls(shape, house, 0, 8, stone, {
    front: [
      entrance(0, 2.2, 4.6, 'green', { leaves: 2, frame: 'copper', recess: 0.4, head: 3 }),
      ...[-3.4, 3.4].map((x) =>
        shopWindow(x, 1, 2, 4.6, { goods: lobby, frame: 'copper', panes: 2, transom: 2 }),
      ),
    ],
    left: { columns: 3, rows: 1, size: [1.3, 4], foot: 1.4, panes: [2, 4], frame: 'copper' },
    right: { columns: 3, rows: 1, size: [1.3, 4], foot: 1.4, panes: [2, 4], frame: 'copper' },
    back: [entrance(3, 1.2, 2.3, 'slate', { recess: 0.2 })],
    plinth: 'stoneDark',
  });
  repeat(4, -4.7, 4.7, (x) => {
    // Moves the two inner columns outwards, from 1.567 to 1.645, to widen the gap before the
    // entrance.
    const at = [x * (Math.abs(x) < 2 ? 1.05 : 1), 0, front + 0.62] as const;
    box(shape, at, [1, 0.35, 1], 'stone', { without: ['back'] });
    // The shaft starts on the 0.35 high base and ends at 6.35 under the square slab. That slab
    // ends at 6.6, where the beam with the lettering begins, so these heights must change
    // together.
    lathe(
      shape,
      at,
      [
        [0.46, 0.35],
        [0.38, 0.6],
        [0.33, 6.1],
        [0.46, 6.35],
      ],
      8,
      lit('white', 0, 6.4, 0.8),
    );
    box(shape, [at[0], 6.35, at[2]], [1, 0.25, 1], 'white');
  });
  box(shape, [0, 6.6, front + 0.55], [11, 1.1, 1.1], 'white', { without: ['back'] });
  lettering(shape, [0, 6.85, front + 1.12], 'PEOPLES BANK', 0.56, 'green');
  // The gable stands flush with the beam's face, and the roof behind it is slightly higher, at
  // 1.75 against 1.7.
  shape.within({ at: [0, 7.7, front + 1.1] }, () => wall(shape, 11, 0.05, 'white', { gable: 1.7 }));
  gableRoof(shape, [0, 7.7, front + 0.5], [11, 1.75, 1.2], 'z', 'copper', {
    eaves: 0.2,
    verge: 0.2,
    courses: 1,
  });
  cornice(shape, house, 7.7, 'white', 0.3, 0.4);
  const rows = { size: [1.1, 1.8], foot: 0.8, sill: 'white' } as const;
  // Narrower than the house by 0.4 at each side and set back 0.8 in front.
  const upper = plan(10.4, 8.6, 0, front - 5.1);
  walls(shape, upper, 8, 9.4, stone, {
    front: { ...rows, columns: 5, rows: 3 },
    left: { ...rows, columns: 2, rows: 3 },
    right: { ...rows, columns: 2, rows: 3 },
    back: { ...rows, columns: 4, rows: 3, flush: true },
  });
  // Covers the ledge around the upper floors, a little above the top of the lower walls at 8.
  deck(shape, house, 8.08, 'gravel');
  cornice(shape, upper, 17.2, 'white', 0.45, 0.7);
  const attic = plan(8, 6.4, 0, front - 5.2);
  parapet(shape, upper, 17.9, 0.6, stone, { coping: 'white' });
  // The attic starts level with the parapet's foot, on top of the cornice: 17.2 + 0.7.
  walls(shape, attic, 17.9, 3, stone, {
    front: { ...rows, columns: 4, rows: 1 },
    left: { ...rows, columns: 2, rows: 1, flush: true },
    right: { ...rows, columns: 2, rows: 1, flush: true },
  });
  cornice(shape, attic, 20.7, 'white', 0.3, 0.4);
  deck(shape, attic, 21.1, 'white');
  // A drum 0.7 high that curves in to a closed tip. Its radius of 2.9 stays within the attic,
  // which is 3.2 from centre to front.
  lathe(
    shape,
    [0, 21.1, front - 5.2],
    [
      [2.9, 0],
      [2.9, 0.7],
      [2.5, 1.7],
      [1.4, 2.7],
      [0, 3.1],
    ],
    12,
    'copper',
  );
};

/** A brick warehouse converted to studios; its top floors are set back behind planting. */
export const loft: DrawModel = (shape) => {
  const front = 5;
  const z = front - 5.3;
  const house = plan(10.8, 10.6, 0, z);
  walls(shape, house, 0, 4.3, 'brickDark', {
    front: [
      shopWindow(-3.2, 0.5, 3.4, 3, { goods: tables, frame: 'iron', panes: 2 }),
      entrance(0, 1.8, 3.4, 'yellow', { leaves: 2, frame: 'iron' }),
      shopWindow(3.2, 0.5, 3.4, 3, { goods: lobby, frame: 'iron', panes: 2 }),
    ],
    left: { columns: 3, rows: 1, size: [1.8, 1.8], foot: 1.4, panes: [3, 1], frame: 'iron' },
    right: { columns: 3, rows: 1, size: [1.8, 1.8], foot: 1.4, panes: [3, 1], frame: 'iron' },
    back: [entrance(2, 1.6, 2.4, 'slate', { leaves: 2, recess: 0.2 })],
    plinth: 'stoneDark',
  });
  signBand(shape, [0, 3.6, front], [3, 0.6], 'STUDIO', 'yellow', 'iron');
  const glass = {
    bay: 2.65,
    depth: 0.4,
    corner: 0.7,
    posts: { width: 0.7, paint: lit('brick', 0, 14, 0.88) },
    bands: { height: 1, back: 0.1, paint: lit('brick', 0, 14, 0.82, 0.95) },
  } as const;
  // Draws bars on the front and back walls. The sizes 2.65 and 3.4 repeat the bay and storey
  // height of the brick glazing and have to follow them.
  const steel = (width: number, depth: number, y: number, rows: number, at: number) => {
    // Thin glazing bars in the recessed windows.
    for (const [side, length, out] of [
      [0, width, at + depth / 2],
      [Math.PI, width, depth / 2 - at],
    ] as const)
      shape.within({ yaw: side }, () => {
        // A length of 10.8 gives 4 bays of 2.7, so the bars stand at ±1.35 and ±4.05, the middles
        // of the bays.
        const bays = Math.round(length / 2.65);
        // The frame turns about the origin, not the house's centre, so out differs by side: 5 in
        // front and 5.6 at the back. Taking off 0.33 puts the bars inside the 0.4 deep recess.
        repeat(bays, -length / 2 + length / bays / 2, length / 2 - length / bays / 2, (x) =>
          box(shape, [x, y, out - 0.33], [0.07, rows * 3.4, 0.06], 'iron', {
            without: ['back', 'top', 'bottom'],
          }),
        );
        for (let row = 0; row < rows; row++)
          box(shape, [0, y + row * 3.4 + 2, out - 0.33], [length - 0.8, 0.07, 0.06], 'iron', {
            without: ['back', 'left', 'right', 'top'],
          });
      });
  };
  // Four storeys in 13.6, which is where the 3.4 used by steel comes from.
  glassWalls(shape, house, 4.3, 13.6, { ...glass, rows: 4 });
  steel(10.8, 10.6, 4.3, 4, z);
  stringCourse(shape, house, 4.3, 'stone', 0.16);
  cornice(shape, house, 17.5, 'stone', 0.3, 0.5);
  parapet(shape, house, 17.9, 0.5, 'brick', { deck: 'timberGrey' });
  // Shifted left and back, which leaves terraces 2.5 deep in front and 2.5 wide on the right for
  // the hedges.
  const upper = plan(8.2, 8, -1.2, z - 1.2);
  // The inner spread keeps the height and back of the bands and changes just their paint. Posts
  // are replaced as a whole.
  glassWalls(shape, upper, 17.9, 6.4, {
    ...glass,
    rows: 2,
    bands: { ...glass.bands, paint: 'slate' },
    posts: { width: 0.3, paint: 'slate' },
  });
  hedge(shape, [-1, 17.92, front - 0.75], 8);
  hedge(shape, [4, 17.92, z - 3], 2);
  parapet(shape, upper, 24.3, 0.4, 'slate', { coping: 'trim' });
  skylight(shape, [-1.2, 24.3, z - 2.4], [4.6, 2.4]);
  coolingUnit(shape, [0.8, 24.3, z + 1], 1.4);
  railing(shape, [4, 18.5, front - 0.3], 2.4, 0.6, 'iron', 0.6);
};
