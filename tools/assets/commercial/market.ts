/*
 * Builds a market hall from a low, wide hall and a narrower, taller nave on the same centre line.
 * Copper lean-to roofs cover the strips on both sides where the hall is wider, and a gabled roof
 * with a skylight covers the nave. One loop makes both aisles with their stalls by mirroring x
 * through side, and the decoration of the nave front is drawn last in a frame on the front wall.
 */
import { awning } from '../buildings/details.ts';
import { wall } from '../buildings/facade.ts';
import { lettering } from '../buildings/lettering.ts';
import { gate, window } from '../buildings/openings.ts';
import { cornice, plan } from '../buildings/plan.ts';
import { skylight } from '../buildings/roofEquipment.ts';
import { gableRoof, leanRoof } from '../buildings/roofs.ts';
import { entrance } from '../buildings/shopfront.ts';
import { walls } from '../buildings/storeys.ts';
import { box } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { clock } from './clock.ts';
import { fruit } from './goods.ts';

/** A market hall with a high glazed nave and stalls in front of its aisles. */
export const market: DrawModel = (shape) => {
  const [front, depth, nave, aisle] = [3.6, 9, 5.6, 3.6];
  const z = front - depth / 2;
  const hall = plan(nave + aisle * 2, depth, 0, z);
  walls(shape, hall, 0, 3.9, 'brick', {
    // Rolled down, since nobody can enter.
    front: [gate(0, 3.4, 3.5, 'steel', 14, 'green')],
    left: { columns: 4, rows: 1, size: [1.4, 1.5], foot: 1.5, panes: [3, 1], frame: 'green' },
    right: { columns: 4, rows: 1, size: [1.4, 1.5], foot: 1.5, panes: [3, 1], frame: 'green' },
    back: [entrance(0, 2.4, 2.8, 'green', { leaves: 2, recess: 0.2 })],
    plinth: 'stoneDark',
  });
  const upper = plan(nave, depth, 0, z);
  for (const side of [-1, 1]) {
    // The quarter turn points each roof outwards, so the building's depth becomes the roof's
    // width. The centre is (5.6 + 3.6) / 2 = 4.6 from the middle, halfway across the aisle.
    shape.within({ at: [(side * (nave + aisle)) / 2, 3.9, z], yaw: (side * Math.PI) / 2 }, () =>
      leanRoof(shape, [0, 0, 0], [depth, 1.1, aisle], 'copper', { eaves: 0.35, verge: 0.2 }),
    );
    // The triangular end walls of the aisles.
    for (const end of [front, front - depth]) {
      const corners = [
        [side * (nave / 2), 3.9, end],
        [side * (nave / 2 + aisle), 3.9, end],
        [side * (nave / 2), 5, end],
      ] as const;
      // Mirroring a triangle or looking at it from behind reverses its winding. One of the two
      // calls for reversed corners; both together cancel out, so the left aisle's back end keeps
      // the order of the right aisle's front.
      shape.face(side > 0 === (end === front) ? corners : corners.toReversed(), 'cream');
    }
    const stall = side * 4.4;
    awning(shape, [stall, 3, front], [3.4, 0.5, 1.5], ['green', 'white']);
    // Reuses the shop window display outdoors, raised so that the front crates clear the table top
    // at 0.42.
    shape.within({ at: [stall, 0.35, front + 0.15] }, () => fruit(shape, 3.2));
    box(shape, [stall, 0, front + 0.5], [3.3, 0.42, 0.9], 'timber', { without: ['back'] });
  }
  // The windows start at 3.9 + 1.4 = 5.3, clear of the aisle roofs, which meet the nave at 5.
  walls(shape, upper, 3.9, 3.1, 'cream', {
    left: { columns: 5, rows: 1, size: [1.3, 1.1], foot: 1.4, sill: false, frame: 'green' },
    right: { columns: 5, rows: 1, size: [1.3, 1.1], foot: 1.4, sill: false, frame: 'green' },
  });
  // Thin wall strips that carry the gable triangles, as the roof itself leaves its ends to them.
  for (const yaw of [0, Math.PI])
    shape.within({ at: [0, 7, yaw === 0 ? front : front - depth], yaw }, () =>
      wall(shape, nave, 0.05, 'cream', { gable: 2.2 }),
    );
  gableRoof(shape, [0, 7, z], [nave, 2.2, depth], 'z', 'copper', { eaves: 0.35, verge: 0.35 });
  skylight(shape, [0, 8.9, z], [1.6, depth - 2]);
  cornice(shape, upper, 3.7, 'green', 0.2, 0.3);
  shape.within({ at: [0, 0, front] }, () => {
    box(shape, [0, 3.75, 0.1], [nave, 0.8, 0.2], 'green', { without: ['back'] });
    lettering(shape, [0, 3.93, 0.22], 'MARKET', 0.46, 'trim');
    // The window is drawn straight onto the front through its own fill, slightly forward of the
    // wall, instead of being passed to walls as an opening.
    shape.within({ at: [0, 0, 0.16] }, () =>
      window(0, 4.75, 3.6, 2.3, { arched: true, panes: [5, 1], frame: 'green' }).fill(shape, 'cream'),
    );
    shape.within({ at: [0, 7.85, 0] }, () => clock(shape, 0.62));
    for (const side of [-1, 1])
      box(shape, [side * (nave / 2 - 0.2), 0, 0.12], [0.45, 7, 0.24], 'stone', { without: ['back'] });
  });
};
