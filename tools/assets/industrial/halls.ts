/*
 * Draws four large industrial halls. Each function first raises the walls with their openings,
 * through metalHall or volume, and then places roof parts, signs and equipment in coordinates that
 * partly derive from the same width, height and depth. The walls know nothing of what is added
 * later, so a changed size or a moved opening has to be carried over to the literal numbers
 * further down in that function.
 */
import { coolingUnit } from '../buildings/details.ts';
import { volume } from '../buildings/facade.ts';
import { glassGrid } from '../buildings/glass.ts';
import { lettering } from '../buildings/lettering.ts';
import { door, gate, row, window } from '../buildings/openings.ts';
import { deck, parapet, plan } from '../buildings/plan.ts';
import { skylight, solarPanels, vent } from '../buildings/roofEquipment.ts';
import { gableRoof, leanRoof, profileRoof } from '../buildings/roofs.ts';
import { circle, type Point2 } from '../geometry/outline.ts';
import { box, lathe, repeat, rod } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { bow } from './mills.ts';
import { dock, pipe } from './plantParts.ts';
import { metalHall, ridgeVent } from './sheetMetal.ts';

/** White panels, three loading docks and a glazed corner office. */
export const parcelHall: DrawModel = (shape) => {
  const [w, h, d] = [18.5, 6.6, 8.6];
  metalHall(shape, [0, 0, -0.3], [w, h, d], 'white', {
    front: [dock(-0.6, 2.8, 3.2, 'steel'), dock(3.4, 2.8, 3.2, 'steel'), dock(7.4, 2.8, 3.2, 'steel')],
    back: [door(5, 1.1, 2.2, 'teal', { step: 0.05 })],
    plinth: 'concreteDark',
  });
  // The hall is centred at z -0.3, so its front wall lies at 4.3 - 0.3 = 4.0, and the pieces
  // mounted on it are offset from there.
  const front = d / 2 - 0.3;
  box(shape, [0, 4.9, -0.3], [w + 0.2, 0.8, d + 0.2], 'teal', { without: ['top'] });
  parapet(shape, plan(w, d, 0, -0.3), h, 0.5, 'white', { coping: 'teal' });
  // These x values repeat the dock positions passed to metalHall. The docks' shelters end at 3.2 +
  // 0.3 = 3.5, which leaves the letters at 3.85 clear above them.
  for (const [i, x] of [-0.6, 3.4, 7.4].entries())
    lettering(shape, [x, 3.85, front + 0.12], ['A', 'B', 'C'][i] ?? '', 0.7, 'slate');
  lettering(shape, [3.4, 5.02, front + 0.14], 'SWIFT PARCELS', 0.54, 'trim');
  shape.within({ at: [-6.2, 0, front + 0.45] }, () => {
    glassGrid(shape, 5.4, 7.6, {
      columns: 4,
      rows: 2,
      depth: 0.3,
      corner: 0.3,
      posts: { width: 0.1, back: 0.1, paint: 'steel' },
      bands: { height: 0.6, back: 0, paint: 'teal' },
    });
    box(shape, [0, 7.6, -0.9], [5.4, 0.2, 1.8], 'teal');
    for (const side of [-1, 1])
      box(shape, [side * 2.6, 0, -0.4], [0.2, 7.6, 0.8], 'teal', { without: ['front'] });
    box(shape, [0.72, 0, -0.24], [1.5, 2.5, 0.08], 'slateDark', { without: ['back'] });
    box(shape, [0.7, 2.6, 0.25], [2.4, 0.12, 0.8], 'teal', { without: ['back'] });
  });
  solarPanels(shape, [-4.5, h, 1.4], 5);
  solarPanels(shape, [-4.5, h, -1.8], 5);
  coolingUnit(shape, [3, h, -1.6], 1.7);
  coolingUnit(shape, [6, h, -1.6], 1.7);
};

/** A foundry hall with a crane beam over the gate. */
export const foundry: DrawModel = (shape) => {
  const [w, h, d] = [13.6, 7, 8.8];
  metalHall(shape, [0, 0, -0.3], [w, h, d], 'denim', {
    ridge: 'z',
    rise: 2.4,
    front: [
      gate(0, 5, 5, 'slateDark', 7, 'yellow'),
      ...[-4.8, 4.8].map((x) => window(x, 2.2, 2.4, 2, { panes: [3, 2], frame: 'white' })),
    ],
    left: row(2, -2.3, 2.3, (x) => window(x, 3.6, 2.8, 1.8, { panes: [4, 2], frame: 'white' })),
    right: row(2, -2.3, 2.3, (x) => window(x, 3.6, 2.8, 1.8, { panes: [4, 2], frame: 'white' })),
    back: row(3, -4, 4, (x) => window(x, 3.6, 2.4, 1.8, { panes: [3, 2], frame: 'white' })),
    plinth: 'concreteDark',
  });
  // The rise of 2.4 and the ridge direction repeat what metalHall received; if they differ, the
  // roof no longer meets the gable walls.
  gableRoof(shape, [0, h, -0.3], [w, 2.4, d], 'z', 'slate', { eaves: 0.3, verge: 0.25, courses: 1 });
  ridgeVent(shape, [0, h + 2.3, -0.3], [2.2, 1.2, d - 1.4], 'z', 'slate');
  const front = d / 2 - 0.3;
  // The beam begins 0.2 behind the wall face and ends 0.8 in front of it. The hoist block below
  // reaches from 5.95 up to the beam's underside at 6.3, and its rope stops at 5.3, above the
  // gate, which is 5 high.
  box(shape, [0, 6.3, front + 0.3], [0.5, 0.45, 1], 'yellow');
  box(shape, [0, 5.95, front + 0.55], [0.7, 0.35, 0.45], 'iron');
  rod(shape, [0, 5.95, front + 0.55], [0, 5.3, front + 0.55], 0.03, 4, 'rubber');
  lettering(shape, [0, 7.25, front + 0.09], 'IRONWORKS', 0.6, 'yellow');
  for (const x of [-4.4, 4.4]) vent(shape, [x, h + 0.7, -2.4], 2.6, 0.34);
};

/** A timber hall with a dust extractor on the roof and an open log bay. */
export const sawmill: DrawModel = (shape) => {
  const [w, h, d] = [10, 4.6, 8.6];
  const x = 2.4;
  // Openings are measured from the hall's own centre, so the gate at -2 stands at x 0.4 in the
  // model.
  metalHall(shape, [x, 0, 0], [w, h, d], 'timber', {
    ridge: 'x',
    rise: 2.8,
    front: [
      gate(-2, 3.6, 3.4, 'green', 6),
      ...row(2, 1.6, 3.8, (at) => window(at, 1.2, 1.5, 1.5, { panes: [2, 2] })),
    ],
    right: [window(0, 1.2, 2.6, 1.6, { panes: [3, 2] }), window(0, 4.6, 1.4, 1.2)],
    back: row(3, -3, 3, (at) => window(at, 1.2, 1.5, 1.5, { panes: [2, 2] })),
    plinth: 'stoneDark',
  });
  gableRoof(shape, [x, h, 0], [w, 2.8, d], 'x', 'shingleGreen', { eaves: 0.4, verge: 0.3 });
  // After the quarter turn the roof's 4.6 depth runs along X, from the outer edge at -7.2 to the
  // hall's left wall at -2.6.
  shape.within({ at: [x - w / 2 - 2.3, 3.5, 0], yaw: -Math.PI / 2 }, () =>
    leanRoof(shape, [0, 0, 0], [d - 0.6, 1, 4.6], 'shingleGreen', { eaves: 0.2, verge: 0.2 }),
  );
  for (const z of [-3.7, 0, 3.7])
    box(shape, [x - w / 2 - 4.4, 0, z], [0.26, 3.5, 0.26], 'timberDark', { without: ['top', 'bottom'] });
  // Logs lie across the bay, ends to the street.
  for (const [at, y] of [
    [-5.9, 0.46],
    [-5, 0.46],
    [-4.1, 0.46],
    [-5.45, 1.2],
    [-4.55, 1.2],
    [-5, 1.94],
  ] as const) {
    // One radius per log, drawn once, keeps the trunk and its two end discs the same size.
    const radius = 0.38 + shape.random() * 0.06;
    rod(shape, [at, y, -3], [at, y, 3.2], radius, 7, 'bark');
    // The pitch stands the flat disc upright, facing out of the log; 0.1 + 3.1 and 0.1 - 3.1 give
    // the rod's ends at 3.2 and -3.
    for (const side of [1, -1])
      shape.within({ at: [at, y, 0.1 + side * 3.1], pitch: (side * Math.PI) / 2 }, () =>
        deck(shape, circle(radius, 7), 0, 'straw'),
      );
  }
  lathe(
    shape,
    [5, 6.2, -1.6],
    [
      [0.2, 0],
      [1, 1.6],
      [1, 3.2],
      [0.5, 3.5],
      [0, 3.5],
    ],
    9,
    'steel',
    { facets: true },
  );
  pipe(
    shape,
    [
      [5, 9, -1.6],
      [2, 9, -1.6],
      [2, 6.4, -1.6],
    ],
    0.22,
    'steel',
  );
  box(shape, [x + 2.2, 3.25, d / 2 + 0.08], [4.4, 0.66, 0.14], 'green', { without: ['back'] });
  lettering(shape, [x + 2.2, 3.4, d / 2 + 0.17], 'SAWMILL', 0.36, 'trim');
};

/** Three bus gates under a barrel roof. */
export const busDepot: DrawModel = (shape) => {
  const [w, h, d, rise] = [16, 4.6, 9, 2.6];
  const line = bow(w, rise, 8);
  volume(shape, [0, 0, 0], [w, h, d], 'straw', {
    ridge: 'z',
    rise: line,
    front: row(3, -5, 5, (x) => gate(x, 4, 4, 'navy', 6, 'white')),
    left: row(3, -2.8, 2.8, (x) => window(x, 1.6, 2, 1.6, { panes: [3, 2], frame: 'navy' })),
    right: row(3, -2.8, 2.8, (x) => window(x, 1.6, 2, 1.6, { panes: [3, 2], frame: 'navy' })),
    back: row(4, -5.4, 5.4, (x) => window(x, 1.6, 2, 1.6, { panes: [3, 2], frame: 'navy' })),
    plinth: 'stoneDark',
  });
  // The line from bow holds interior points only, so the two wall-top corners are added here. The
  // walls use the same line as their rise, which makes the gable follow the roof.
  const profile: readonly Point2[] = [[-w / 2, 0], ...line, [w / 2, 0]];
  profileRoof(shape, [0, h, 0], profile, d, 'z', 'shingle', {
    eaves: 0.04,
    verge: 0.35,
    thickness: 0.2,
    courses: 1,
  });
  shape.within({ at: [0, 0, d / 2 + 0.16] }, () => {
    // Calling fill directly draws the window on the front without cutting a hole, as it is not
    // among the openings given to volume.
    window(0, 4.9, 5.4, 1.3, { panes: [5, 1], frame: 'navy', sill: false }).fill(shape, 'straw');
    box(shape, [0, 4.2, 0.04], [12.4, 0.66, 0.2], 'navy', { without: ['back'] });
    lettering(shape, [0, 4.34, 0.16], 'BUS DEPOT', 0.38, 'yellow');
  });
  repeat(4, -7.6, 7.6, (x) =>
    box(shape, [x, 0, d / 2 + 0.12], [0.4, h, 0.3], 'white', { without: ['back'] }),
  );
  skylight(shape, [0, h + rise - 0.1, 0], [2.4, d - 2]);
  // A fuel pump beside the gates.
  box(shape, [-2.5, 0, d / 2 + 0.32], [0.6, 1.5, 0.4], 'red', { top: 'white' });
  // The panel's face is 0.02 in front of the pump's. The pump itself stands between two gates,
  // whose edges are at -3 and -2.
  box(shape, [-2.5, 0.9, d / 2 + 0.5], [0.4, 0.35, 0.08], 'white', { without: ['back'] });
};
