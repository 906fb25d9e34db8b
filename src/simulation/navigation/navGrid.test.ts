import { describe, expect, test } from 'vitest';
import { mulberry32 } from '#core/random.ts';
import { kitMap } from '../testing/kitMap.ts';
import { NavGrid } from './navGrid.ts';

const PERSON = {};
const TANK = { cell: 2, clearance: 2.4, bodyLow: 0.6, bodyHigh: 2.6 };
const DOG = { clearance: 0.4, bodyLow: 0.1, bodyHigh: 0.8, maxStep: 0.5 };

type Spot = readonly [x: number, z: number];

/** Whether the grid's edges connect (ax, az) to (bx, bz). */
function leads(nav: NavGrid, [ax, az]: Spot, [bx, bz]: Spot, by?: number): boolean {
  const goal = nav.nodeAt(bx, bz, by);
  const found = new Set([nav.nodeAt(ax, az)]);
  for (const k of found) {
    if (k < 0) return false;
    const { to, count } = nav.neighbors(k);
    for (const next of to.subarray(0, count)) found.add(next);
  }
  return found.has(goal);
}

describe('surfaces', () => {
  test('lie above each other, and a walk stays on its own', () => {
    const nav = new NavGrid(kitMap((kit) => kit.platform(0, 0, 6, 30, 0, 5)));
    const street = nav.nodeAt(0.5, 0.5, 0);
    const deck = nav.nodeAt(0.5, 0.5, 5);
    expect(street).toBe(nav.index(0.5, 0.5));
    expect(deck).toBeGreaterThanOrEqual(nav.w * nav.h);
    expect([nav.ground[street], nav.ground[deck]]).toEqual([0, 5]);
    expect(nav.nodeCount).toBe(nav.w * nav.h + 6 * 30);
    expect(nav.clear(0.5, -8, 0.5, 8, 0, 0)).toBe(true);
    expect(nav.clear(0.5, -8, 0.5, 8, 0, 5)).toBe(false);
    expect(nav.clear(0.5, -8, 0.5, 8, 5, 5)).toBe(true);
    expect(leads(nav, [0.5, 0.5], [8, 0.5])).toBe(true);
    expect(leads(nav, [0.5, 0.5], [0.5, 0.5], 5)).toBe(false);
  });

  test.each([
    ['level ground', 0, undefined, undefined, true],
    ['ground just below the sea', -0.2, undefined, undefined, false],
    ['a deck just below the sea', -3, -0.3, undefined, true],
    ['shallow water', 0, undefined, 1.2, true],
    ['deep water', 0, undefined, 1.4, false],
    ['a deck over deep water', -3, 1, 0.5, true],
  ])('carry people or not: %s', (_, terrain, deck, water, open) => {
    const nav = new NavGrid(
      kitMap((kit) => deck !== undefined && kit.platform(0, 0, 8, 8, 0, deck), {
        heightAt: () => terrain,
        waterHeightAt: () => water,
        ocean: true,
      }),
    );
    expect(nav.walkable(0.5, 0.5, deck ?? terrain)).toBe(open);
    expect(nav.walkable(-15.5, 0.5, terrain)).toBe(false);
  });

  test('in a hollow carry people where there is no sea', () => {
    const nav = new NavGrid(kitMap(() => {}, { heightAt: () => -0.3, ocean: false }));
    expect(nav.walkable(0.5, 0.5, -0.3)).toBe(true);
  });

  test('that nearly touch are one, and ground that a low deck covers is stood on at the deck', () => {
    const nav = new NavGrid(
      kitMap((kit) => {
        for (const top of [0.04, 0.08, 0.4]) kit.platform(0, 0, 8, 8, 0, top);
      }),
    );
    expect(nav.nodeCount).toBe(nav.w * nav.h + 64);
    expect(nav.nearestOpen(0.5, 0.5)).toMatchObject({ x: 0.5, y: 0.4, k: nav.nodeAt(0.5, 0.5, 0.4) });
  });
});

describe('steps', () => {
  test.each([
    [PERSON, 0.2, true],
    [PERSON, 0.6, true],
    [PERSON, 0.8, true],
    [PERSON, 0.9, false],
    [DOG, 0.3, true],
    [DOG, 0.6, false],
  ])('a body of %j and a slab %d m high', (body, height, climbs) => {
    // Wherever the slab's edges lie between cell centres.
    for (const shift of [0, 0.2, 0.5, 0.7]) {
      const nav = new NavGrid(
        kitMap((kit) => {
          kit.solid(shift, shift, 6, 6, 0, 0, height);
          kit.platform(shift, shift, 6, 6, 0, height);
        }),
        body,
      );
      expect(leads(nav, [-8, 0.5], [0.5, 0.5], height)).toBe(climbs);
      expect(nav.clear(-8, 0.5, 0.5, 0.5, 0, height)).toBe(climbs);
      expect(nav.clear(0.5, 0.5, -8, 0.5, height, 0)).toBe(climbs);
    }
  });

  test('lead up a steep stair, but not over a fence of their height', () => {
    const nav = new NavGrid(
      kitMap((kit) => {
        for (let step = 1; step <= 10; step++) {
          kit.solid(step * 0.3, 0, 0.3, 4, 0, 0, step * 0.25);
          kit.platform(step * 0.3, 0, 0.3, 4, 0, step * 0.25);
        }
        kit.platform(8.15, 0, 10, 4, 0, 2.5);
        kit.solid(0, -8, 32, 0.1, 0, 0, 0.7);
      }),
    );
    expect(nav.clear(-4, 0.5, 8, 0.5, 0, 2.5)).toBe(true);
    expect(leads(nav, [-4, 0.5], [8, 0.5], 2.5)).toBe(true);
    expect(leads(nav, [-4, 0.5], [0, -12])).toBe(false);
  });
});

describe('obstacles', () => {
  test('thinner than a cell stop a walk, unless they are the leaf of a door', () => {
    const wall = (dynamicDoor?: { id: string }) =>
      new NavGrid(
        kitMap((kit) => Object.assign(kit.solid(0, 0, 32, 0.02, 0, 0, 3), dynamicDoor && { dynamicDoor })),
        { clearance: 0.1 },
      );
    expect(wall().clear(0.5, -2, 0.5, 2)).toBe(false);
    expect(leads(wall(), [0.5, -2], [0.5, 2])).toBe(false);
    expect(wall({ id: 'door' }).clear(0.5, -2, 0.5, 2)).toBe(true);
    expect(leads(wall({ id: 'door' }), [0.5, -2], [0.5, 2])).toBe(true);
  });

  test('stop a wide body that is indexed in another cell than they are', () => {
    const posts = kitMap((kit) => {
      for (let z = -16; z <= 16; z += 4) kit.circle(9.5, z, 0.2, 4);
    });
    const tank = new NavGrid(posts, TANK);
    expect(tank.bodyFits(7, 0, 0)).toBe(false);
    expect(tank.bodyFits(6.8, 0, 0)).toBe(true);
    expect(leads(tank, [0, 0], [13, 0])).toBe(false);
    expect(leads(new NavGrid(posts), [0, 0], [13, 0])).toBe(true);
  });

  test('leave a doorway between them, wherever it stands and however it is turned', () => {
    const random = mulberry32(2);
    for (const yaw of [0, 0, 0, 0, 0.3, 0.6, 1, 1.3, 2, 2.8]) {
      const [x, z, along, across] = [random(), random(), Math.cos(yaw), Math.sin(yaw)];
      const map = (width: number) =>
        kitMap((kit) => {
          for (const off of [-12 - width / 2, 12 + width / 2]) {
            kit.solid(x + off * along, z - off * across, 24, 0.25, yaw, 0, 3);
          }
        });
      const sides = [
        [x - 5 * across, z - 5 * along],
        [x + 5 * across, z + 5 * along],
      ] as const;
      expect(leads(new NavGrid(map(1.3)), ...sides)).toBe(true);
      expect(leads(new NavGrid(map(1)), ...sides)).toBe(false);
    }
  });

  test('added later block a straight walk, and edges once those are invalidated', () => {
    const map = kitMap((kit) => kit.solid(0, -9.5, 0.3, 15, 0, 0, 2));
    const nav = new NavGrid(map);
    const isOpen = () => [nav.clear(-6, 0, 6, 0), leads(nav, [-6, 0], [6, 0])];
    expect(isOpen()).toEqual([true, true]);
    const bounds = [-2, -3, 2, 17] as const;
    const [wall] = kitMap((kit) => kit.solid(0, 7, 0.3, 18, 0, 0, 2)).solidsAt(0, 7);
    map.solidIndex.insert(wall!, ...bounds);
    expect(isOpen()).toEqual([false, true]);
    nav.groundChanged(...bounds);
    expect(isOpen()).toEqual([false, false]);
    map.solidIndex.remove(wall!, ...bounds);
    nav.groundChanged(...bounds);
    expect(isOpen()).toEqual([true, true]);
  });

  test('give the same edges incrementally as at once, whatever changes meanwhile', () => {
    const map = kitMap((kit) => kit.solid(2, 2, 0.3, 3, 0.4, 0, 2));
    const bounds = [-2, -3, 2, 3] as const;
    const [wall] = kitMap((kit) => kit.solid(0, 0, 0.3, 4, 0, 0, 2)).solidsAt(0, 0);
    const [nav, atOnce] = [new NavGrid(map), new NavGrid(map)];
    const corner = nav.nodeAt(-0.5, -0.5);
    for (let part = 0; part < 3; part++) expect(nav.explore(corner)).toBe(false);
    map.solidIndex.insert(wall!, ...bounds);
    nav.groundChanged(...bounds);
    expect(nav.isExplored(corner)).toBe(false);
    for (let k = 0; k < nav.w * nav.h; k++) {
      // Other queries may be interleaved.
      if (k % 7 === 0) nav.explore((k * 31) % (nav.w * nav.h));
      if (k % 3 === 0) while (!nav.isExplored(k)) nav.explore(k);
      expect(nav.neighbors(k)).toEqual(atOnce.neighbors(k));
    }
  });

  test('and drops raise the cost of adjacent nodes', () => {
    const nav = new NavGrid(kitMap((kit) => kit.solid(4, 0, 2, 2, 0, 0, 3)));
    expect(nav.cost[nav.nodeAt(0.5, 0.5)]).toBe(10);
    expect(nav.cost[nav.nodeAt(1.5, 0.5)]).toBe(14);
    const { to, cost, count } = nav.neighbors(nav.nodeAt(0.5, 0.5));
    const edges = new Map(Array.from({ length: count }, (_, edge) => [to[edge], cost[edge]]));
    expect(edges.get(nav.nodeAt(1.5, 0.5))).toBe(14);
    expect(edges.get(nav.nodeAt(1.5, 1.5))).toBeCloseTo(19.6);
    expect(edges.get(nav.nodeAt(-0.5, 0.5))).toBe(10);
  });
});

test('the nearest open point is the point itself, else the middle of a cell, else none', () => {
  const nav = new NavGrid(kitMap((kit) => kit.solid(0, 0, 8, 8, 0, 0, 3)));
  const open = nav.nearestOpen(10.2, 3.3);
  expect(open).toEqual({ x: 10.2, y: 0, z: 3.3, k: nav.nodeAt(10.2, 3.3) });
  if (open) open.x = 0;
  expect(nav.nearestOpen(10.2, 3.3)?.x).toBe(10.2);
  expect(nav.nearestOpen(3.1, 0.2)).toMatchObject({ x: 5.5, z: 0.5 });
  expect(nav.nearestOpen(0, 0, 2)).toBeUndefined();
  expect(nav.nearestOpen(0, 0, 2)).toBeUndefined();
  expect([nav.index(40, 0), nav.nodeAt(40, 0), nav.clear(40, 0, 0, 0)]).toEqual([-1, -1, false]);
  expect([nav.clear(10, 0, Number.NaN, 0), nav.clear(10, 0, Infinity, 0)]).toEqual([false, false]);
});
