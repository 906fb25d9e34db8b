/*
 * Checks how a city's parts find their places: picks from a list, rows of buildings along a
 * street, plinths on slopes, scattered props and fences. Each case builds a Kit from stub model
 * sizes and a height function, so the expected coordinates can be worked out by hand. Where an RNG
 * is involved, its draws are counted too, since an extra draw would shift all later choices made
 * from the same RNG.
 */
import { describe, expect, it } from 'vitest';
import { mulberry32 } from '#core/random.ts';
import { Kit } from '../kit.ts';
import { fillFrontage } from './frontage.ts';
import { pick } from './pick.ts';
import { fenceLine, scatter } from './scatter.ts';
import { stubLibrary } from './testing/stubs.ts';

const flat = { heightAt: () => 1 };
const area = { x0: 0, x1: 40, z0: 0, z1: 40 };
const kitWith = (sizes: Parameters<typeof stubLibrary>[0]) =>
  new Kit(undefined, undefined, flat, stubLibrary(sizes));
const house = { 'suburban/house': { w: 12, d: 8, h: 6 } };

/** An RNG that counts its draws. */
function counted(seed = 1) {
  const draw = mulberry32(seed);
  const rng = () => {
    rng.draws++;
    return draw();
  };
  rng.draws = 0;
  return rng;
}

it('picks by a wrapping index without using the RNG', () => {
  const list = ['a', 'b', 'c'];
  // With three elements, 4 wraps to 1 and -1 to 2, while 2.9 is truncated to 2.
  expect([0, 4, -1, -3, 2.9].map((by) => pick(list, by))).toEqual(['a', 'b', 'c', 'a', 'c']);
  expect(pick(list, () => 0.99)).toBe('c');
});

describe('a frontage', () => {
  it('spreads its buildings evenly', () => {
    const rng = counted();
    const row = fillFrontage(kitWith(house), area, 's', rng, { set: ['suburban/house'] });
    // Each house is centred in its half of the 40 m side. The front wall is at 35 + 4 = 39, and
    // the point (fx, fz) lies half a metre before it.
    expect(row.map(({ x, z }) => [x, z])).toEqual([
      [10, 35],
      [30, 35],
    ]);
    expect(row[0]).toMatchObject({ yaw: 0, w: 12, d: 8, fx: 10, fz: 39.5 });
    expect(rng.draws).toBe(2);
  });

  it('turns its fronts to the street on every side', () => {
    const fronts = (['n', 'e', 's', 'w'] as const).map((side) => {
      const [first] = fillFrontage(kitWith(house), area, side, counted(), {
        set: ['suburban/house'],
        to: 20,
      });
      return [first?.fx, first?.fz];
    });
    expect(fronts).toEqual([
      [10, 0.5],
      [39.5, 10],
      [10, 39.5],
      [0.5, 10],
    ]);
  });

  // The house is 8 m deep and 12 m wide, so either limit is one metre too small.
  it.each([{ maxDepth: 7 }, { to: 11 }])(
    'stays empty and draws nothing where nothing fits: %j',
    (options) => {
      const rng = counted();
      expect(fillFrontage(kitWith(house), area, 'n', rng, { set: ['suburban/house'], ...options })).toEqual(
        [],
      );
      expect(rng.draws).toBe(0);
    },
  );
});

it('raises a building whose front door a slope would bury, with steps from the street', () => {
  // Level at 2 up to x = 20, then falling by one metre in eight. The second house spans x from 24
  // to 36, where the ground drops from 1.5 to 0.
  const heightAt = (x: number) => 2 - Math.max(0, x - 20) / 8;
  const kit = new Kit(undefined, undefined, { heightAt }, stubLibrary(house));
  const [level, sloping] = fillFrontage(kit, area, 's', counted(), { set: ['suburban/house'] });
  // Only the building's own solid is 6 m high, which tells it from the plinth and the steps.
  const baseOf = ({ x = 0, z = 0 } = {}) =>
    kit.solidIndex.at(x, z).find(({ minY, maxY }) => maxY - minY === 6)?.minY;
  expect([baseOf(level), baseOf(sloping)]).toEqual([2, 1.5]);

  // Up to the lower corner, where the street is at 0.
  const surfaces = [1.2, 0.9, 0.6, 0.4, 0.1, -0.1].map((out) => {
    // Just inside the corner at x = 36, walking from the street towards the front at z = 39. The
    // four steps lie at 0.5, 0.75, 1 and 1.25, and the plinth at 1.5.
    const [x, z] = [35.9, 39 + out];
    const tops = kit.platformIndex.at(x, z).map(({ rect, top }) => (rect.contains(x, z) ? top : 0));
    return Math.max(heightAt(x), ...tops);
  });
  const rises = surfaces.slice(1).map((height, n) => height - (surfaces[n] ?? 0));
  expect(surfaces.at(-1)).toBe(1.5);
  expect(Math.max(...rises)).toBeLessThan(0.5);
});

it('scatters props only on free ground and spends the draws of failed tries', () => {
  const kit = kitWith({ 'suburban/crate': { w: 3, d: 2, h: 1 } });
  kit.claim(20, 20, 18, 18);
  const rng = counted();
  const placed = scatter(kit, rng, area, ['suburban/crate'], 5, { margin: 0.5 });
  for (const { x, z, w, d } of placed) {
    expect(Math.max(Math.abs(x - 20) + w / 2, Math.abs(z - 20) + d / 2)).toBeLessThanOrEqual(20);
  }
  // A crate of 3 by 2 metres cannot fit into one square metre, so this call adds only failed tries
  // to the count.
  expect(scatter(kit, rng, { x0: 0, x1: 1, z0: 0, z1: 1 }, ['suburban/crate'], 1)).toEqual([]);
  expect(rng.draws % 4).toBe(0);
});

it('stretches fence pieces to fill their line', () => {
  const kit = kitWith({ 'suburban/fence': { w: 2, d: 0.1, h: 1 } });
  fenceLine(kit, 'suburban/fence', 3, 0, 3, 10.4);
  // A solid may be listed in several cells of the index, so the set keeps it from being counted
  // twice.
  const rects = [...new Set([...kit.solidIndex.cells.values()].flat())].map(({ rect }) => rect);
  // Five pieces of 2 m are stretched to 10.4 / 5 = 2.08 m, which puts the first one's middle at
  // 1.04.
  expect(rects).toHaveLength(5);
  expect(rects.map(({ halfWid }) => halfWid * 2)).toEqual(rects.map(() => expect.closeTo(2.08)));
  expect(rects.map(({ cz }) => cz).sort((a, b) => a - b)[0]).toBeCloseTo(1.04);
});
