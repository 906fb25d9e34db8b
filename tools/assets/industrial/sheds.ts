import { coolingUnit, railing } from '../details.ts';
import { volume, wall } from '../facade.ts';
import { lettering } from '../lettering.ts';
import type { DrawModel } from '../modelKit.ts';
import { door, gate, row, window } from '../openings.ts';
import type { Point2 } from '../outline.ts';
import { cornice, deck, parapet, plan, stringCourse } from '../plan.ts';
import { antenna } from '../roofMachines.ts';
import { gableRoof, hipRoof, leanRoof, profileRoof } from '../roofs.ts';
import { lit, type Point, type Shape } from '../shape.ts';
import { box, repeat, rod } from '../solids.ts';
import { walls } from '../storeys.ts';
import { container } from './containers.ts';
import { dock, landing, pipe, steelStairs } from './plantParts.ts';
import { metalHall } from './sheetMetal.ts';

/** Boards on blocks, a load that a forklift can take. */
function planks(shape: Shape, [x, y, z]: Point, [width, height, length]: Point): void {
  const layers = Math.max(1, Math.round(height / 0.35));
  for (let i = 0; i < layers; i++)
    box(
      shape,
      [x, y + i * 0.35 + 0.08, z],
      [width - (i % 2) * 0.1, 0.27, length],
      i % 2 ? 'straw' : 'timber',
      {
        without: i < layers - 1 ? ['top'] : [],
      },
    );
}

function crates(
  shape: Shape,
  places: readonly (readonly [x: number, y: number, z: number, size: number])[],
): void {
  for (const [x, y, z, size] of places) {
    box(shape, [x, y, z], [size, size, size], 'timber', { without: ['bottom'] });
    box(shape, [x, y + size * 0.42, z], [size + 0.05, size * 0.16, size + 0.05], 'timberDark', {
      without: ['top', 'bottom'],
    });
  }
}

/** Narrow and tall, with a door on every floor and a hoist above them. */
export const ropeStore: DrawModel = (shape) => {
  const [w, h, d] = [7, 6.4, 9.6];
  volume(shape, [0, 0, -0.2], [w, h, d], 'brick', {
    ridge: 'z',
    rise: 2.6,
    front: [
      gate(0, 2.6, 2.9, 'green', 5),
      ...[-2.4, 2.4].flatMap((x) => [1, 4].map((y) => window(x, y, 1.1, 1.5, { panes: [2, 2] }))),
    ],
    left: row(3, -3, 3, (x) => window(x, 4, 1, 1.3, { panes: [2, 2] })),
    right: row(3, -3, 3, (x) => window(x, 4, 1, 1.3, { panes: [2, 2] })),
    back: row(2, -1.8, 1.8, (x) => window(x, 4, 1, 1.3, { panes: [2, 2] })),
    plinth: 'stoneDark',
  });
  gableRoof(shape, [0, h, -0.2], [w, 2.6, d], 'z', 'tileDark', { eaves: 0.3, verge: 0.3 });
  const front = d / 2 - 0.2;
  stringCourse(shape, plan(w, d, 0, -0.2), 3.5, 'stone');
  shape.within({ at: [0, 0, front] }, () => {
    box(shape, [0, 3.9, 0.04], [1.8, 2.2, 0.08], 'green', { without: ['back'] });
    box(shape, [0, 3.9, 0.07], [0.08, 2.2, 0.08], 'trim', { without: ['back'] });
    box(shape, [0, 8, 0.6], [0.22, 0.28, 1.2], 'timberDark');
    rod(shape, [0, 8, 1], [0, 6.5, 1], 0.025, 4, 'rubber');
    box(shape, [0, 6.3, 1], [0.16, 0.25, 0.16], 'iron');
    box(shape, [0, 3.15, 0.12], [4, 0.6, 0.14], 'green', { without: ['back'] });
    lettering(shape, [0, 3.28, 0.21], 'ROPE AND SAIL', 0.34, 'trim');
  });
  crates(shape, [
    [-2.6, 0, front + 0.55, 0.8],
    [2.5, 0, front + 0.5, 0.7],
  ]);
};

/** Orange sheets, a gate on rollers that never quite closes. */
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
  box(shape, [-0.2, 3.95, front + 0.1], [7.4, 0.16, 0.2], 'iron', { without: ['back'] });
  box(shape, [1.6, 0.1, front + 0.12], [2.1, 3.8, 0.08], 'white', { without: ['back', 'top'] });
  lettering(shape, [1.6, 1.5, front + 0.18], 'IV', 1, 'slate');
  crates(shape, [
    [4.3, 0, front + 0.55, 0.95],
    [5.3, 0, front + 0.5, 0.8],
    [4.4, 0.95, front + 0.5, 0.7],
  ]);
};

/** A pointed hull, its bow towards +Z. */
function boat(shape: Shape, at: Point, length: number, paint: 'white' | 'blue'): void {
  const stations = [
    [-0.5, 0.62, 0.75],
    [-0.1, 0.75, 0.7],
    [0.25, 0.6, 0.78],
    [0.5, 0.02, 0.95],
  ] as const;
  shape.within({ at }, () => {
    for (let i = 1; i < stations.length; i++) {
      const [[z0, w0, h0] = [0, 0, 0], [z1, w1, h1] = [0, 0, 0]] = [stations[i - 1], stations[i]];
      for (const side of [1, -1]) {
        const hull: Point[] = [
          [side * w0, h0, z0 * length],
          [side * w0 * 0.35, 0, z0 * length],
          [side * w1 * 0.35, h1 * 0.12 * (i === 3 ? 4 : 0), z1 * length],
          [side * w1, h1, z1 * length],
        ];
        shape.face(side < 0 ? hull : hull.toReversed(), lit(paint, 0, 1, 0.7, 1));
        const inner: Point[] = [
          [side * w0, h0, z0 * length],
          [side * w1, h1, z1 * length],
          [0, h1 - 0.25, z1 * length],
          [0, h0 - 0.25, z0 * length],
        ];
        shape.face(side < 0 ? inner : inner.toReversed(), 'timber');
      }
    }
    box(shape, [0, 0, -0.5 * length], [0.9, 0.74, 0.08], 'timberDark');
  });
}

/** Boards painted white and blue; a boat looks out of the door. */
export const boathouse: DrawModel = (shape) => {
  const [w, h, d] = [8.4, 3.8, 8.6];
  const z = -0.9;
  metalHall(shape, [0, 0, z], [w, h, d], 'mist', {
    ridge: 'z',
    rise: 3,
    front: [
      {
        outline: [
          [-2, 0],
          [2, 0],
          [2, 3],
          [-2, 3],
        ],
        fill(inside) {
          // A dark room with a lit back wall.
          box(inside, [0, 0, -4.95], [4.2, 3.2, 0.1], 'timberDark', { without: ['back'] });
          for (const side of [-1, 1])
            box(inside, [side * 2.1, 0, -2.5], [0.2, 3.1, 4.9], { color: 'timberDark', shade: 0.6 });
          box(inside, [0, 3, -2.5], [4.2, 0.1, 4.9], { color: 'timberDark', shade: 0.5 });
          box(inside, [0, 1.9, -4.88], [2, 0.6, 0.05], 'pane7', { without: ['back'] });
        },
      },
      ...[-3, 3].map((x) => window(x, 1.1, 1, 1.3, { panes: [2, 2] })),
    ],
    left: row(3, -2.6, 2.6, (x) => window(x, 1.1, 1.1, 1.3, { panes: [2, 2] })),
    right: row(3, -2.6, 2.6, (x) => window(x, 1.1, 1.1, 1.3, { panes: [2, 2] })),
    back: row(2, -1.8, 1.8, (x) => window(x, 1.1, 1.1, 1.3, { panes: [2, 2] })),
    plinth: 'stoneDark',
  });
  gableRoof(shape, [0, h, z], [w, 3, d], 'z', 'blue', { eaves: 0.45, verge: 0.5, courses: 4 });
  const front = z + d / 2;
  for (const side of [-1, 1]) {
    box(shape, [side * 2.9, 0, front + 0.12], [1.5, 3, 0.1], 'blue', { without: ['back'] });
    box(shape, [side * 2.9, 1.4, front + 0.18], [1.5, 0.14, 0.04], 'white', { without: ['back'] });
  }
  lettering(shape, [0, 3.5, front + 0.1], 'BOATS', 0.6, 'blue');
  boat(shape, [0, 0.35, front - 0.6], 4.4, 'white');
  for (const at of [front - 1.6, front + 0.5]) box(shape, [0, 0, at], [1.6, 0.4, 0.25], 'timberDark');
};

/** The harbour master sees every ship from the glass room on the roof. */
export const harbourOffice: DrawModel = (shape) => {
  const house = plan(6, 7, -0.4, -0.6);
  const rows = { size: [1.1, 1.5], foot: 0.95, panes: [2, 2], frame: 'red' } as const;
  walls(shape, house, 0, 6.2, 'white', {
    front: [
      door(-1.6, 1.2, 2.3, 'red', { step: 0.05 }),
      window(1.2, 0.95, 1.8, 1.5, { panes: [3, 2], frame: 'red' }),
      ...row(3, -1.9, 1.9, (x) => window(x, 4.05, 1.1, 1.5, { panes: [2, 2], frame: 'red' })),
    ],
    left: { ...rows, columns: 2, rows: 2 },
    back: { ...rows, columns: 2, rows: 2 },
    plinth: 'stoneDark',
  });
  stringCourse(shape, house, 3.2, 'red', 0.06);
  cornice(shape, house, 6, 'white', 0.25, 0.3);
  deck(shape, house, 6.3, 'timberGrey');
  railing(shape, [-0.4, 6.3, 2.7], 6, 0.9, 'iron', 0.75);
  const room = plan(3.8, 3.8, -0.4, -0.8);
  walls(shape, room, 6.3, 2.7, 'white', {
    front: { columns: 2, rows: 1, size: [1.6, 1.4], foot: 0.9, frame: 'red', sill: false },
    left: { columns: 2, rows: 1, size: [1.6, 1.4], foot: 0.9, frame: 'red', sill: false },
    right: { columns: 2, rows: 1, size: [1.6, 1.4], foot: 0.9, frame: 'red', sill: false },
    back: { columns: 2, rows: 1, size: [1.6, 1.4], foot: 0.9, frame: 'red', sill: false },
  });
  hipRoof(shape, [-0.4, 9, -0.8], [3.8, 1.1, 3.8], 'red', { eaves: 0.4, courses: 1 });
  antenna(shape, [-0.4, 10.2, -0.8], 3.2, 'white');
  shape.within({ at: [2.62, 0, 2.6], yaw: Math.PI / 2 }, () =>
    steelStairs(shape, [0, 0.1, 0], [4.6, 3.2, 0.9], 'white', 'red'),
  );
  landing(shape, [3.05, 3.3, -2.9], [0.9, 1.8]);
  lettering(shape, [-0.4, 3.33, 2.96], 'HARBOUR', 0.42, 'red');
};

/** Half a barrel of sheet metal, ribs and all. */
export const archHut: DrawModel = (shape) => {
  const [radius, d] = [4.1, 9.6];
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
      const [ax, ay] = arc[i] ?? [0, 0];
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
  for (const x of [-2.5, 2.5])
    shape.within({ at: [x, 0, d / 2 - 0.02] }, () =>
      window(0, 1.1, 0.9, 1.1, { frame: 'slate' }).fill(shape, 'cream'),
    );
  lettering(shape, [0, 3.28, d / 2 - 0.12], 'PARTS', 0.42, 'slate');
};

/** An open hall on columns where the morning's catch lies on ice. */
export const fishHall: DrawModel = (shape) => {
  const [w, h, d] = [12.6, 4, 5.6];
  const z = -1.7;
  volume(shape, [0, 0, z], [w, h, d], 'white', {
    ridge: 'x',
    rise: 1.8,
    front: [
      gate(0, 2.8, 3, 'teal', 5),
      ...[-4.3, 4.3].map((x) => window(x, 1, 2.8, 1.8, { panes: [4, 2], frame: 'teal' })),
    ],
    left: [window(0, 1.2, 2, 1.5, { panes: [3, 2], frame: 'teal' })],
    right: [window(0, 1.2, 2, 1.5, { panes: [3, 2], frame: 'teal' })],
    back: row(4, -4.5, 4.5, (x) => window(x, 1.2, 1.6, 1.5, { panes: [2, 2], frame: 'teal' })),
    plinth: 'stoneDark',
  });
  gableRoof(shape, [0, h, z], [w, 1.8, d], 'x', 'copper', { eaves: 0.2, verge: 0.3, courses: 4 });
  const front = z + d / 2;
  leanRoof(shape, [0, 3.05, front + 1.7], [w, 0.7, 3.4], 'copper', { eaves: 0.2, verge: 0.3 });
  repeat(5, -6, 6, (x) => {
    box(shape, [x, 0, front + 3.2], [0.24, 3.05, 0.24], 'teal', { without: ['top', 'bottom'] });
    box(shape, [x, 2.6, front + 3.2], [0.9, 0.16, 0.2], 'teal');
  });
  for (const x of [-4.5, 4.5]) {
    box(shape, [x, 0, front + 1.9], [2.2, 0.75, 1.2], 'steel', { top: 'white' });
    repeat(5, x - 0.85, x + 0.85, (at, i) =>
      box(shape, [at, 0.75, front + 1.9], [0.2, 0.1, 0.8], i % 2 ? 'denim' : 'rose', { without: ['bottom'] }),
    );
  }
  box(shape, [0, 3.05, front + 3.5], [4.4, 0.8, 0.12], 'teal');
  lettering(shape, [0, 3.22, front + 3.58], 'FISH', 0.48, 'trim');
};

/** A white block without windows, and the machines that keep it cold. */
export const coldStore: DrawModel = (shape) => {
  const [w, h, d] = [7, 7, 9.6];
  metalHall(shape, [0, 0, -0.2], [w, h, d], 'white', {
    front: [dock(-1.1, 2.6, 3, 'blue'), door(2.2, 1.1, 2.2, 'blue', { glass: 0, step: 0.05 })],
    plinth: 'concreteDark',
  });
  const house = plan(w, d, 0, -0.2);
  parapet(shape, house, h, 0.4, 'white', { coping: 'blue' });
  const front = d / 2 - 0.2;
  shape.within({ at: [0, 5.1, front + 0.12] }, () => {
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

/** Three containers that became an office. */
export const siteOffice: DrawModel = (shape) => {
  const place = (at: Point, paint: 'denim' | 'orange' | 'mint', word: string) =>
    shape.within({ at, yaw: Math.PI / 2 }, () => container(shape, paint, word));
  place([0, 0.1, 1.2], 'denim', '');
  place([0, 0.1, -1.3], 'mint', '');
  place([1.2, 2.72, 0.4], 'orange', '');
  for (const x of [-3, 0, 3])
    for (const z of [1.2, -1.3]) box(shape, [x * 0.9, 0, z], [0.4, 0.12, 2.2], 'concrete');
  shape.within({ at: [0, 0.1, 2.48] }, () => {
    box(shape, [-1.6, 0.1, 0.02], [1, 2.15, 0.08], 'yellow', { without: ['back'] });
    shape.within({ at: [0, 0, 0.18] }, () =>
      window(1.1, 0.95, 2.2, 1.1, { panes: [3, 1] }).fill(shape, 'denim'),
    );
  });
  shape.within({ at: [1.2, 2.72, 1.8] }, () =>
    window(0.4, 0.8, 3, 1.2, { panes: [4, 1] }).fill(shape, 'orange'),
  );
  steelStairs(shape, [-4.6, 0.1, 0.2], [2.6, 2.7, 0.9]);
  box(shape, [-2, 2.64, 0.9], [1.4, 0.1, 2.2], 'iron');
  railing(shape, [-2, 2.74, 1.95], 1.4, 0.95, 'yellow', 0.7);
  railing(shape, [0.4, 5.31, 1.55], 3, 0.05, 'iron', 3);
  coolingUnit(shape, [3, 5.31, 0.4], 1);
  antenna(shape, [-1, 5.31, -0.4], 2.4);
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
      wall(shape, d - 0.4, 0.05, 'green', { gable: 1.9 });
      shape.within({ yaw: Math.PI }, () => wall(shape, d - 0.4, 0.05, 'green', { gable: 1.9 }));
    });
  gableRoof(shape, [0, h, 0], [w, 2, d], 'x', 'rust', { eaves: 0.3, verge: 0.15, courses: 1 });
  planks(shape, [-3.5, 0, 0.2], [2.4, 2.5, 6]);
  planks(shape, [0, 0, -0.4], [2.4, 1.4, 5.6]);
  planks(shape, [3.5, 0, 0], [2.4, 2.1, 6.2]);
  box(shape, [0, 3.05, 3.95], [3.2, 0.62, 0.1], 'green');
  lettering(shape, [0, 3.19, 4.02], 'TIMBER', 0.36, 'trim');
};
