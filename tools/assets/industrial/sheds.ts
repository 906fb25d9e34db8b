/*
 * Draws five storage and site buildings into the shape each function receives. The warehouse and
 * the cold store start from a metal hall, the arched hut builds its walls, roof and ribs from one
 * shared arc, the office is put together from containers, and the timber store is posts, a roof
 * and stacks of boards. Details are mostly placed from a front plane worked out from the body's
 * depth and offset, so those values must change together. Turned frames carry the stairs and end
 * walls, and their landings and roofs are matched to them by number.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { coolingUnit, railing } from '../buildings/details.ts';
import { wall } from '../buildings/facade.ts';
import { lettering } from '../buildings/lettering.ts';
import { door, gate, row, window } from '../buildings/openings.ts';
import { parapet, plan } from '../buildings/plan.ts';
import { antenna } from '../buildings/roofEquipment.ts';
import { gableRoof, profileRoof } from '../buildings/roofs.ts';
import type { Point2 } from '../geometry/outline.ts';
import type { Shape } from '../geometry/shape.ts';
import { box, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { container } from './containers.ts';
import { crates } from './crates.ts';
import { dock, landing, pipe, steelStairs } from './plantParts.ts';
import { metalHall } from './sheetMetal.ts';

/** A stack of boards. */
function planks(shape: Shape, [x, y, z]: Vector3Tuple, [width, height, length]: Vector3Tuple): void {
  // The height is rounded to whole layers of 0.35, and at least one is drawn. A height of 2.5
  // gives 7 layers and a real top of 2.45.
  const layers = Math.max(1, Math.round(height / 0.35));
  // A board is 0.27 thick and starts 0.08 up, which leaves a dark gap under each layer. Odd layers
  // are 0.1 narrower, so the sides look uneven.
  for (let i = 0; i < layers; i++)
    box(
      shape,
      [x, y + i * 0.35 + 0.08, z],
      [width - (i % 2) * 0.1, 0.27, length],
      i % 2 ? 'straw' : 'timber',
    );
}

/** Ochre sheet metal with a sliding gate. */
export const warehouse: DrawModel = (shape) => {
  const [w, h, d] = [12, 4.8, 9.4];
  metalHall(shape, [0, 0, -0.3], [w, h, d], 'ochre', {
    ridge: 'x',
    rise: 2,
    front: [
      gate(-1.6, 4, 3.8, 'slateDark', 6, 'white'),
      window(4, 1.2, 2, 1.5, { panes: [3, 2], frame: 'white' }),
    ],
    left: [window(0, 3, 3, 1.1, { panes: [4, 1], frame: 'white' })],
    right: [window(0, 3, 3, 1.1, { panes: [4, 1], frame: 'white' })],
    back: row(3, -3.6, 3.6, (x) => window(x, 3, 2, 1.1, { panes: [3, 1], frame: 'white' })),
    plinth: 'concreteDark',
  });
  gableRoof(shape, [0, h, -0.3], [w, 2, d], 'x', 'shingle', { eaves: 0.4, verge: 0.25, courses: 1 });
  const front = d / 2 - 0.3;
  // The rail spans x -3.9 to 3.5, so it covers both the gate opening and the leaf pushed aside to
  // the right of it.
  box(shape, [-0.2, 3.95, front + 0.1], [7.4, 0.16, 0.2], 'iron', { without: ['back'] });
  box(shape, [1.6, 0.1, front + 0.12], [2.1, 3.8, 0.08], 'white', { without: ['back', 'top'] });
  lettering(shape, [1.6, 1.5, front + 0.18], 'IV', 1, 'slate');
  // The third crate's y equals the first one's edge length of 0.95, so it stands on top of it.
  crates(shape, [
    [4.3, 0, front + 0.55, 0.95],
    [5.3, 0, front + 0.5, 0.8],
    [4.4, 0.95, front + 0.5, 0.7],
  ]);
};

/** An arched hut of ribbed sheet metal. */
export const archHut: DrawModel = (shape) => {
  const [radius, d] = [4.1, 9.6];
  // Nine points from the left foot over the crown to the right foot. The angle falls from 180
  // degrees to 0 to keep x rising, and the fifth point is the crown at 4.1 * 1.05, about 4.3.
  const arc = Array.from({ length: 9 }, (_, i): Point2 => {
    const angle = Math.PI * (1 - i / 8);
    return [Math.cos(angle) * radius, Math.sin(angle) * radius * 1.05];
  });
  for (const yaw of [0, Math.PI])
    shape.within({ at: [0, 0, (yaw === 0 ? 1 : -1) * (d / 2 - 0.2)], yaw }, () =>
      wall(shape, radius * 2, 0.02, 'cream', {
        gable: arc.slice(1, -1),
        openings:
          yaw === 0
            ? [gate(0, 3, 3, 'yellow', 5, 'slate')]
            : [window(0, 1.2, 2, 1.4, { panes: [3, 2], frame: 'slate' })],
      }),
    );
  profileRoof(shape, [0, 0.01, 0], arc, d - 0.4, 'z', 'shingleGreen', {
    eaves: 0.001,
    verge: 0.2,
    thickness: 0.12,
    courses: 1,
  });
  repeat(7, -d / 2 + 0.5, d / 2 - 0.5, (z) =>
    arc.slice(1).forEach(([bx, by], i) => {
      // The list was cut by one at the front, so index i here is the point before the current one.
      const [ax, ay] = arc[i] ?? [0, 0];
      // Scaling by 1.015 and lifting by 0.12 raises the crown of a rib to about 4.49, clear of the
      // arc it follows.
      const out = 1.015;
      shape.face(
        [
          [ax * out, ay * out + 0.12, z + 0.08],
          [bx * out, by * out + 0.12, z + 0.08],
          [bx * out, by * out + 0.12, z - 0.08],
          [ax * out, ay * out + 0.12, z - 0.08],
        ],
        { color: 'shingleGreen', shade: 0.75 },
      );
    }),
  );
  // Filled in front of the end wall, not cut into it. The outer top corner at x 2.95 and y 2.2
  // stays under the arc, which is about 3 high there.
  for (const x of [-2.5, 2.5])
    shape.within({ at: [x, 0, d / 2 - 0.02] }, () =>
      window(0, 1.1, 0.9, 1.1, { frame: 'slate' }).fill(shape, 'cream'),
    );
  lettering(shape, [0, 3.28, d / 2 - 0.12], 'PARTS', 0.42, 'slate');
};

/** A windowless white block with rooftop cooling units. */
export const coldStore: DrawModel = (shape) => {
  const [w, h, d] = [7, 7, 9.6];
  metalHall(shape, [0, 0, -0.2], [w, h, d], 'white', {
    front: [dock(-1.1, 2.6, 3, 'blue'), door(2.2, 1.1, 2.2, 'blue', { glass: 0, step: 0.05 })],
    plinth: 'concreteDark',
  });
  const house = plan(w, d, 0, -0.2);
  // With no ridge given, the metal hall's seams stop level at h, and the parapet continues from
  // there.
  parapet(shape, house, h, 0.4, 'white', { coping: 'blue' });
  const front = d / 2 - 0.2;
  shape.within({ at: [0, 5.1, front + 0.12] }, () => {
    // Three bars through one centre, 60 degrees apart, give six arms.
    for (const roll of [0, Math.PI / 3, (2 * Math.PI) / 3])
      shape.within({ roll }, () => {
        box(shape, [0, -0.95, 0], [0.16, 1.9, 0.04], 'blue', { without: ['back'] });
        for (const side of [-1, 1])
          for (const lean of [-0.8, 0.8])
            shape.within({ at: [0, side * 0.6, 0], roll: lean + (side < 0 ? Math.PI : 0) }, () =>
              box(shape, [0, 0, 0], [0.12, 0.36, 0.04], 'blue', { without: ['back', 'bottom'] }),
            );
      });
  });
  for (const z of [-2.8, 0, 2.8]) coolingUnit(shape, [-1.4, h, z], 1.9);
  pipe(
    shape,
    [
      [1.4, h + 0.2, 2.8],
      [1.4, h + 0.8, 2.8],
      [1.4, h + 0.8, -2.8],
      [1.4, h + 0.2, -2.8],
    ],
    0.13,
    'blue',
  );
};

/** An office made of three containers, with stairs to the roof of the lower two. */
export const siteOffice: DrawModel = (shape) => {
  // The quarter turn lays the containers along x. The upper one stands at 2.72, which is 0.1 plus
  // a storey of 2.62.
  const place = (at: Vector3Tuple, paint: 'denim' | 'orange' | 'mint', word: string) =>
    shape.within({ at, yaw: Math.PI / 2 }, () => container(shape, paint, word));
  place([-0.4, 0.1, 1.2], 'denim', '');
  place([-0.4, 0.1, -1.3], 'mint', '');
  place([-1.2, 2.72, 0.4], 'orange', '');
  // The pads are 0.12 high and the lower containers start at 0.1, so no gap shows between them.
  for (const x of [-3, 0, 3])
    for (const z of [1.2, -1.3]) box(shape, [x * 0.9 - 0.4, 0, z], [0.4, 0.12, 2.2], 'concrete');
  shape.within({ at: [-0.4, 0.1, 2.48] }, () => {
    box(shape, [-1.6, 0.1, 0.02], [1, 2.15, 0.08], 'yellow', { without: ['back'] });
    shape.within({ at: [0, 0, 0.18] }, () =>
      window(1.1, 0.95, 2.2, 1.1, { panes: [3, 1] }).fill(shape, 'denim'),
    );
  });
  shape.within({ at: [-1.2, 2.72, 1.8] }, () =>
    window(-0.4, 0.8, 3, 1.2, { panes: [4, 1] }).fill(shape, 'orange'),
  );
  // Turned, the flight climbs from z 2.4 to -1.45 and ends at 2.72, meeting the landing's edge and
  // height.
  shape.within({ at: [2.7, 0, 2.4], yaw: Math.PI / 2 }, () =>
    steelStairs(shape, [0, 0.1, 0], [3.85, 2.62, 1.95]),
  );
  landing(shape, [3.68, 2.72, -1.97], [1.95, 1.06]);
  railing(shape, [2.2, 2.72, 2.35], 0.7, 0.95, 'yellow', 0.6);
  railing(shape, [-0.4, 2.72, -2.45], 5.9, 0.95, 'yellow', 1.2);
  railing(shape, [-0.4, 5.31, 1.55], 3, 0.05, 'iron', 3);
  coolingUnit(shape, [-3, 5.31, 0.4], 1);
  antenna(shape, [1, 5.31, -0.4], 2.4);
};

/** A roof on posts over stacks of boards. */
export const timberStore: DrawModel = (shape) => {
  const [w, h, d] = [11, 4, 8];
  for (const x of [-5.2, -1.75, 1.75, 5.2])
    for (const z of [-3.7, 3.7]) {
      box(shape, [x, 0, z], [0.3, h, 0.3], 'timberDark', { without: ['top', 'bottom'] });
      box(shape, [x, 0, z], [0.5, 0.35, 0.5], 'concrete');
    }
  for (const z of [-3.7, 3.7]) box(shape, [0, h - 0.3, z], [w - 0.2, 0.3, 0.24], 'timberDark');
  for (const yaw of [Math.PI / 2, -Math.PI / 2])
    shape.within({ at: [(yaw > 0 ? 1 : -1) * (w / 2 - 0.2), h, 0], yaw }, () => {
      // A gable of 1.9 on a width of 7.6 has the same slope as the roof's 2 on 8, so it stays just
      // below the roof all the way up.
      wall(shape, d - 0.4, 0.05, 'green', { gable: 1.9 });
      // The same wall turned round, so that the gable can also be seen from under the roof.
      shape.within({ yaw: Math.PI }, () => wall(shape, d - 0.4, 0.05, 'green', { gable: 1.9 }));
    });
  gableRoof(shape, [0, h, 0], [w, 2, d], 'x', 'rust', { eaves: 0.3, verge: 0.15, courses: 1 });
  planks(shape, [-3.5, 0, 0.2], [2.4, 2.5, 6]);
  planks(shape, [0, 0, -0.4], [2.4, 1.4, 5.6]);
  planks(shape, [3.5, 0, 0], [2.4, 2.1, 6.2]);
  box(shape, [0, 3.05, 3.95], [3.2, 0.62, 0.1], 'green');
  lettering(shape, [0, 3.19, 4.02], 'TIMBER', 0.36, 'trim');
};
