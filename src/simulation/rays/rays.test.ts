/*
 * Checks ray hits against distances that can be worked out by hand on small maps, then against an
 * exhaustive search through the city. The small maps come from `kitMap`, and `MapRays` is built
 * over each and queried through `first` for shapes, `under` for the ground and `lineOfSight` for
 * both. Some tests change a map's `solidIndex` after the rays were built, so the rays must follow
 * the index as it is at the time of the call.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import { OrientedRect } from '#core/orientedRect.ts';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { rayModel } from '#scene/staticModels/rayModel.ts';
import { builtCity } from '#testing/bench/city.ts';
import type { BuiltMap, Solid } from '../map/builtMap.ts';
import { kitMap } from '../testing/kitMap.ts';
import { rayBox, rayPost } from './enterShape.ts';
import { lineOfSight } from './lineOfSight.ts';
import { MapRays } from './mapRays.ts';

/**
 * Unit length makes `t` a distance in metres.
 */
const along = (x: number, y: number, z: number): V => new V(x, y, z).normalize();

describe('rays over a yard', () => {
  const map = kitMap((kit) => {
    // The wall spans x 4 to 6 and z -1 to 1, up to 3 m. A ray from x = 0 meets it at 4, and one
    // from (3, -2) going diagonally touches its corner (4, -1) after √2.
    kit.solid(5, 0, 2, 2, 0, 0, 3, 'metal');
    kit.circle(0, 5, 0.5, 2, 'stone');
    // The deck's top is at 3 m and it is 0.3 m thick, so a ray from the ground meets its underside
    // at 2.7 and one from 9 m meets its top after 6.
    kit.platform(0, -6, 4, 4, 0, 3);
  });
  const rays = new MapRays(map);

  it.each([
    ['a wall', [0, 1, 0], [1, 0, 0], { t: 4, effect: 'metal' }],
    ['a wall from within', [5, 1, 0], [1, 0, 0], { t: 0, effect: 'metal' }],
    ['the corner of a wall', [3, 1, -2], [1, 0, 1], { t: Math.SQRT2, effect: 'metal' }],
    ['nothing over a wall', [0, 3.1, 0], [1, 0, 0], undefined],
    ['a post', [0, 1, 0], [0, 0, 1], { t: 4.5, effect: 'stone' }],
    ['a post from within', [0, 1, 5], [0, 0, 1], { t: 0, effect: 'stone' }],
    ['nothing over a post', [0, 2.1, 0], [0, 0, 1], undefined],
    ['nothing into a post from above', [0, 9, 5], [0, -1, 0], undefined],
    ['a deck from below', [0, 0, -6], [0, 1, 0], { t: 2.7, effect: 'wood' }],
    ['a deck from above', [1, 9, -7], [0, -1, 0], { t: 6, effect: 'wood' }],
    ['nothing beyond its range', [-16, 1, 0], [1, 0, 0], undefined],
    ['nothing from nowhere', [Number.NaN, 1, 0], [1, 0, 0], undefined],
    ['nothing towards nowhere', [0, 1, 0], [Number.NaN, 0, 0], undefined],
  ] as const)('meet %s', (_, [x, y, z], [dx, dy, dz], expected) => {
    // The range of 12 m is what makes the ray from x = -16 miss, as the wall is 20 m away.
    const hit = rays.first(new V(x, y, z), along(dx, dy, dz), 12);
    // A miss stays undefined on both sides; for a hit, only the distance gets a tolerance.
    expect(hit && { t: hit.t, effect: hit.effect }).toEqual(
      expected && { ...expected, t: expect.closeTo(expected.t, 9) },
    );
  });

  it('end, however far they may go', () => {
    // Both rays leave the yard and never meet anything, so the search must stop by itself instead
    // of relying on the range.
    expect(rays.first(new V(), along(-1, 0, -1), Infinity)).toBeUndefined();
    expect(rays.under(new V(0, 1, 0), along(-1, 0.1, -1), 0, Infinity)).toBe(Infinity);
  });

  it('hit newly added shapes and miss removed ones', () => {
    const [from, towards] = [new V(0, 1, 0), along(-1, 0, 0)];
    const door = { id: 'gate' };
    const leaf: Solid = { ...map.solidsAt(5, 0)[0]!, dynamicDoor: door };
    // The spread above still shares the wall's rectangle, so it is cloned with its prototype
    // before moving; changing it in place would move the wall at x = 5 too. The leaf's near face
    // is then at x = -4.
    leaf.rect = Object.assign(Object.create(Object.getPrototypeOf(leaf.rect)), leaf.rect, { cx: -5 });
    expect(rays.first(from, towards, 12)).toBeUndefined();
    // The bounds are the lowest x and z, then the highest, and enclose the leaf. Removal passes
    // the same ones.
    map.solidIndex.insert(leaf, -7, -2, -3, 2);
    expect(rays.first(from, towards, 12)).toMatchObject({ t: 4, door: 'gate' });
    map.solidIndex.remove(leaf, -7, -2, -3, 2);
    expect(rays.first(from, towards, 12)).toBeUndefined();
  });

  it('keep up with constantly moving shapes', () => {
    const { rect, ...sides } = map.solidsAt(5, 0)[0]!;
    const wrong: number[] = [];
    for (let n = 0; n < 3000; n++) {
      // Cycles through x = -4 to -11, so the near face at x + 1 is 3 to 10 m away, within range.
      const x = -4 - (n % 8);
      const leaf: Solid = { ...sides, rect: new OrientedRect(x, 0, 0, 1, 1, 1) };
      map.solidIndex.insert(leaf, x - 2, -2, x + 2, 2);
      // A miss counts as 0, which leaves at least 3 m of error and is recorded as wrong.
      if (Math.abs((rays.first(new V(0, 1, 0), along(-1, 0, 0), 12)?.t ?? 0) + x + 1) > 1e-9) wrong.push(n);
      map.solidIndex.remove(leaf, x - 2, -2, x + 2, 2);
    }
    expect(wrong).toEqual([]);
  });
});

describe('the line of sight', () => {
  /** A 2 m ridge across the ray at x = 0. */
  const map = kitMap((kit) => kit.solid(0, 10, 1, 4, 0, 0, 3), {
    heightAt: (x) => Math.max(0, 2 - Math.abs(x)),
  });
  const rays = new MapRays(map);

  // Touching something at the very end doesn't block: the third line ends on the ground itself,
  // and the fifth stops 0.1 m before the wall's face at x = -0.5.
  it.each([
    ['over a ridge', [-8, 3, 0], [8, 3, 0], true],
    ['not through it', [-8, 1.5, 0], [8, 1.5, 0], false],
    ['to what lies before it', [-8, 1.5, 0], [-3, 0, 0], true],
    ['not through a wall', [-8, 1.5, 10], [8, 1.5, 10], false],
    ['to what leans on a wall', [-8, 1.5, 10], [-0.6, 1.5, 10], true],
    ['between two points that are one', [0, 1, 0], [0, 1, 0], true],
  ] as const)('goes %s', (_, from, to, isFree) => {
    expect(lineOfSight(rays, new V(...from), new V(...to))).toBe(isFree);
  });

  it.each(['x', 'z'] as const)('does not go through a crest between height samples (%s)', (axis) => {
    // The crest is 2 m high at 0.5 but only 1 m at the whole metres 0 and 1, so a line at 1.5 m is
    // below ground just from 0.25 to 0.75.
    const heightAt = (x: number, z: number): number => Math.max(0, 2 - 2 * Math.abs({ x, z }[axis] - 0.5));
    const crest = new MapRays(kitMap(() => {}, { heightAt }));
    const [from, to] = [-8, 8].map((way) => new V(0, 1.5, 0).setComponent(axis === 'x' ? 0 : 2, way));
    expect(lineOfSight(crest, from!, to!)).toBe(false);
  });

  it('finds where a ray goes under the ground', () => {
    // The slope reaches the ray's height of 1 m at x = -1, 7 m from the start.
    const t = rays.under(new V(-8, 1, 0), along(1, 0, 0), 0, 20);
    expect(t).toBeCloseTo(7, 1);
    expect(rays.under(new V(-8, 10, 0), along(0, -1, 0), 0, 20)).toBeCloseTo(10, 1);
    expect(rays.under(new V(-8, 10, 0), along(0, -1, 0), 0, 9)).toBe(Infinity);
  });
});

describe('rays through the city', () => {
  let map: BuiltMap;
  beforeAll(async () => {
    map = await builtCity();
  });

  /** Brute-force reference. */
  function nearest(solids: readonly Solid[], origin: V, direction: V, range: number): number {
    // Starting from the range makes a miss return the range itself.
    let best = range;
    for (const { rect, minY, maxY, inst } of solids) {
      let t = rayBox(rect, minY, maxY, origin, direction);
      // A model's box is entered no later than its triangles, so a box beyond the best hit rules
      // the model out.
      if (t >= best) continue;
      if (inst) {
        const { ray, c, s, scale } = inst;
        const from = origin.clone().sub(inst as unknown as V);
        // Dividing the direction by the scale as well keeps `t` in world metres: at scale 2, 10 m
        // become 5 units, covered at 0.5 per metre.
        const turn = ({ x, y, z }: V) =>
          [(x * c - z * s) / scale, y / scale, (x * s + z * c) / scale] as const;
        t = rayModel(ray, ...turn(from), ...turn(direction), best);
      }
      best = Math.min(best, t);
    }
    // A shape is listed in each cell it covers; the set tests it once.
    for (const post of new Set([...map.colliderIndex.cells.values()].flat())) {
      best = Math.min(best, rayPost(post, origin, direction));
    }
    for (const { rect, top } of new Set([...map.platformIndex.cells.values()].flat())) {
      best = Math.min(best, rayBox(rect, top - 0.3, top, origin, direction));
    }
    return best;
  }

  it('find the same nearest hit as brute force', () => {
    const rays = new MapRays(map);
    // Railings are left out of the reference, so `first` has to pass through them to agree.
    const solids = [...new Set([...map.solidIndex.cells.values()].flat())].filter(({ railing }) => !railing);
    // The fixed seed repeats the same rays, so a reported number identifies one.
    const random = mulberry32(11);
    const wrong: string[] = [];
    let hits = 0;
    for (let n = 0; n < 400; n++) {
      const spot = map.interest[Math.floor(random() * map.interest.length)] ?? new V();
      const origin = spot.clone().setY(spot.y + 0.2 + random() * 12);
      const direction = along(random() - 0.5, (random() - 0.5) * 0.4, random() - 0.5);
      const expected = nearest(solids, origin, direction, 150);
      const found = rays.first(origin, direction, 150)?.t ?? 150;
      if (found < 150) hits++;
      if (Math.abs(found - expected) > 1e-6) wrong.push(`${n}: ${found} instead of ${expected}`);
    }
    expect(wrong).toEqual([]);
    // Guards against agreement that comes merely from rays hitting nothing.
    expect(hits).toBeGreaterThan(150);
  });
});
