/*
 * Checks where `computeFootprint` makes a model solid and where it leaves air free, and that it
 * does so with few boxes. Simple shapes in metres go through `boxesOf`, which turns them into
 * triangle parts, and `isSolid` then probes single points of the result. Limits on the number of
 * boxes guard the merging, while the probes guard against merging too much. The last test loads a
 * real model through `ModelLibrary` instead.
 */
import { resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { MODELS, type ModelStairs } from '#content/stock/models.ts';
import { type BufferGeometry, CylinderGeometry, IcosahedronGeometry } from '#scene/three.ts';
import { readAssetsFrom } from '../modelFiles/assetFiles.node.ts';
import { box } from '../testing/glbFile.ts';
import { computeFootprint } from './footprint.ts';
import { ModelLibrary } from './modelLibrary.ts';
import type { FootprintRect } from './staticModel.ts';

/**
 * Coarse collision and no stairs; all the geometries together form one model.
 */
const footprintOf = (...geometries: BufferGeometry[]) => boxesOf(geometries, false);

function boxesOf(
  geometries: readonly BufferGeometry[],
  fineCollision: boolean,
  stairs?: ModelStairs,
): FootprintRect[] {
  const parts = geometries.map((geometry) => {
    const position = Float32Array.from(geometry.getAttribute('position').array);
    // Some three.js geometries, such as the icosahedron, have no index. They list their corners
    // triangle by triangle, so counting 0, 1, 2 and on gives the index that `computeFootprint`
    // needs.
    const index = geometry.index?.array ?? Array.from({ length: position.length / 3 }, (_, corner) => corner);
    return { position, index: Uint32Array.from(index) };
  });
  // Columns are at most about 0.25 m wide, and triangles wholly below 0.35 m are ignored.
  return computeFootprint(parts, { footprintCell: 0.25, minHeight: 0.35, fineCollision, stairs });
}

/** Whether anything is solid within `reach` metres of a point of the model. */
const isSolid = (footprint: FootprintRect[], x: number, y: number, z: number, reach = 0): boolean =>
  footprint.some(
    ({ x0, x1, z0, z1, ranges }) =>
      x >= x0 - reach &&
      x <= x1 + reach &&
      z >= z0 - reach &&
      z <= z1 + reach &&
      ranges.some(([lo, hi]) => y >= lo - reach && y <= hi + reach),
  );

test('a plain body is one box of its exact size', () => {
  // 10.1 m does not divide by 0.25, so the grid takes 41 columns of about 0.246 m and the box
  // still ends exactly at 5.05.
  const [only, ...rest] = footprintOf(box(10.1, 4, 6.3));
  expect(rest).toEqual([]);
  expect(only?.x0).toBeCloseTo(-5.05);
  expect(only?.x1).toBeCloseTo(5.05);
  expect(only?.z1).toBeCloseTo(3.15);
  expect(only?.ranges[0]?.[0]).toBe(0);
  expect(only?.ranges[0]?.[1]).toBeCloseTo(4, 1);
});

test('characters walk under an awning and over a threshold, but not into the house', () => {
  const walls = [box(8, 3, 0.2, 0, 0, -4), box(8, 3, 0.2, 0, 0, 4), box(0.2, 3, 8, -4), box(0.2, 3, 8, 4)];
  const house = footprintOf(
    ...walls,
    box(8.2, 0.2, 8.2, 0, 3),
    box(4, 0.1, 2, 0, 2.6, 5),
    box(2, 0.2, 1.5, 0, 0, 4.9),
  );
  // No wall stands at the centre; it is solid because the space enclosed by the walls gets filled.
  expect(isSolid(house, 0, 1, 0)).toBe(true);
  expect(isSolid(house, 3, 1, 4)).toBe(true);
  // The awning begins at 2.6 m, above the 1.8 m below which things block characters, so the air
  // under it stays free.
  expect(isSolid(house, 0, 1, 5)).toBe(false);
  expect(isSolid(house, 0, 2.65, 5)).toBe(true);
  // The threshold ends at 0.2 m, under the minimum height of 0.35 m, and leaves no box.
  expect(isSolid(house, 0, 0.1, 5)).toBe(false);
  expect(house.length).toBeLessThanOrEqual(3);
});

test('the notch of an angled building stays free', () => {
  const angled = footprintOf(box(12, 5, 4, 0, 0, -4), box(4, 5, 8, -4, 0, 2));
  // A single box around both wings would enclose 8 × 8 × 5 m of air, far dearer than keeping a
  // second box.
  expect(isSolid(angled, 3, 1, 3)).toBe(false);
  expect(isSolid(angled, -4, 1, 3)).toBe(true);
  expect(isSolid(angled, 5, 1, -4)).toBe(true);
  expect(angled.length).toBeLessThanOrEqual(2);
});

test('a helicopter lands on a flat roof, and not on the air inside its cornice', () => {
  // Four strips around the house, from 4 to 6 m high, rise 1 m above its roof at 5 m.
  const cornice = [-5.25, 5.25].flatMap((side) => [box(11, 2, 0.5, 0, 4, side), box(0.5, 2, 11, side, 4)]);
  const house = footprintOf(box(10, 5, 10), ...cornice);
  expect(isSolid(house, 0, 5.5, 0)).toBe(false);
  expect(isSolid(house, 5.25, 5.5, 0)).toBe(true);
  expect(house.length).toBeLessThanOrEqual(9);
});

test('a chimney costs one box more, and a treetop one over its trunk', () => {
  const house = footprintOf(box(8, 5, 8), box(0.5, 1.5, 0.5, 2, 5, 2));
  expect(house).toHaveLength(2);
  expect(isSolid(house, 2, 6, 2)).toBe(true);
  expect(isSolid(house, 0, 6, 0)).toBe(false);

  // The crown spans 2.5 to 6.5 m, so it hangs over the trunk rather than widening it down to the
  // ground.
  const trunk = new CylinderGeometry(0.2, 0.3, 4).translate(0, 2, 0);
  const tree = footprintOf(trunk, new IcosahedronGeometry(2, 2).translate(0, 4.5, 0));
  expect(tree).toHaveLength(2);
  expect(isSolid(tree, 0, 1, 0)).toBe(true);
  expect(isSolid(tree, 1, 1, 0)).toBe(false);
  expect(isSolid(tree, 1, 4, 0)).toBe(true);
});

test('a deck over outside stairs is solid, and the air above them is free', () => {
  const stairs: ModelStairs = { from: [0, -4], to: [0, 0], width: 1, height: 3, landing: [-0.5, 0, 0.5, 1] };
  const landing = box(1, 3, 1, 0, 0, 0.5);
  const boxes = boxesOf([landing, box(3, 0.3, 8, 0, 6, -2)], false, stairs);
  // One point lies over the flight and one over the landing. Stairs 3 m high need free air up to 5
  // m, which covers the probe at 4 but not the deck at 6.
  for (const z of [-2, 0.5]) {
    expect(isSolid(boxes, 0, 6.1, z)).toBe(true);
    expect(isSolid(boxes, 0, 4, z)).toBe(false);
  }
});

test('things fly over a counter and through the gap below its sign', () => {
  const counter = [box(2.2, 1.05, 0.7), box(2, 0.5, 0.1, 0, 2.2)];
  const boxes = boxesOf(counter, true);
  expect(isSolid(boxes, 0, 1, 0)).toBe(true);
  expect(isSolid(boxes, 0, 2.4, 0)).toBe(true);
  // The gap runs from 1.05 to 2.2 m; something 0.3 m in radius at 1.6 m takes up 1.3 to 1.9 and
  // passes.
  expect(isSolid(boxes, 0, 1.6, 0, 0.3)).toBe(false);
});

test.each([false, true])(
  'every visible point lies in a box, so that no shot misses it (fine: %s)',
  (fine) => {
    // Four sides and a top radius of 0 make a pyramid. The turn by 45° lines its eaves up with the
    // walls, which they overhang by about 0.24 m.
    const roof = new CylinderGeometry(0, 6, 3, 4, 1).rotateY(Math.PI / 4).translate(0, 6.5, 0);
    const shapes = [
      box(8, 5, 8),
      roof,
      box(2, 1.2, 1, 5.2),
      new IcosahedronGeometry(1.5, 1).translate(-6, 4, 0),
    ];
    const footprint = boxesOf(shapes, fine);
    for (const shape of shapes) {
      const position = shape.getAttribute('position');
      for (let vertex = 0; vertex < position.count; vertex++) {
        const [x, y, z] = [position.getX(vertex), position.getY(vertex), position.getZ(vertex)];
        // The grid pulls surfaces in by 0.05 cells and drops overlaps under 0.02 cells, together
        // less than 0.02 m here, so 0.03 m of reach is enough.
        expect(isSolid(footprint, x, y, z, 0.03), `${x} ${y} ${z}`).toBe(true);
      }
    }
  },
);

test('there is room to throw over a construction barrier, between its lamps', async () => {
  onTestFinished(readAssetsFrom(resolve(import.meta.dirname, '../../../dist')));
  const [barrier] = MODELS.sets.barrier;
  const { footprint } = (await ModelLibrary.load(MODELS, [barrier])).get(barrier);
  // At the middle, the solid part must end between 0.9 and 1.1 m. The copy turns the readonly
  // footprint into the mutable array `isSolid` takes.
  expect([0.9, 1.1].map((y) => isSolid([...footprint], 0, y, 0))).toEqual([true, false]);
});
