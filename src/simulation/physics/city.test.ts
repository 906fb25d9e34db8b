// Physics in the built-in city with its props.
import { beforeAll, describe, expect, it } from 'vitest';
import { clock } from '#core/clock.ts';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { builtCity } from '#testing/bench/city.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import { GROUPS } from './collisionGroups.ts';
import type { Physics } from './physics.ts';
import type { PropRecord } from './physicsState.ts';
import { loosePhysics } from './testing/looseWorld.ts';

let map: BuiltMap;
let physics: Physics;

beforeAll(async () => {
  map = await builtCity();
  ({ physics } = await loosePhysics(map));
});

/** The height of the highest surface at a point, according to the map's queries. */
function topOf(x: number, z: number): number {
  const tops = [map.heightAt(x, z)];
  for (const { rect, minY, maxY } of map.solidsAt(x, z)) {
    if (rect.contains(x, z)) tops.push(Math.max(maxY, minY + 0.1));
  }
  for (const { rect, top } of map.platformsAt(x, z)) if (rect.contains(x, z)) tops.push(top);
  for (const post of map.collidersAt(x, z)) {
    if (Math.hypot(x - post.x, z - post.z) < post.r) tops.push(post.top);
  }
  return Math.max(...tops);
}

const place = ({ body }: PropRecord): V => new V().copy(body.translation());

function letPass(seconds: number): void {
  for (let step = 0; step < seconds * 60; step++) {
    clock.t += 1 / 60;
    physics.update(1 / 60);
  }
}

describe('the city', () => {
  it('stands in the engine where its own queries say', () => {
    const { R, rw } = physics;
    const random = mulberry32(3);
    const { minX, maxX, minZ, maxZ } = map.bounds;
    const wrong: string[] = [];
    for (let n = 0; n < 5000; n++) {
      const x = minX + random() * (maxX - minX);
      const z = minZ + random() * (maxZ - minZ);
      // The two approximate the edge differently where the seabed drops off.
      if (map.heightAt(x, z) < -1) continue;
      const ray = new R.Ray({ x, y: 300, z }, { x: 0, y: -1, z: 0 });
      const hit = rw.castRay(ray, 400, true, undefined, GROUPS.static);
      const apart = 300 - (hit?.timeOfImpact ?? 0) - topOf(x, z);
      if (Math.abs(apart) > 0.05) wrong.push(`${x.toFixed(2)}, ${z.toFixed(2)}: ${apart.toFixed(2)}`);
    }
    expect(wrong).toEqual([]);
  });

  it('has the props that its map asks for lying about', () => {
    physics.spawnProps(map.def);
    const before = physics.props.map(place);
    expect(before.length).toBeGreaterThan(150);
    letPass(12);
    // Bags roll down slopes and a few props fall off piers; the rest stay in place.
    const moved = physics.props.filter((prop, n) => place(prop).distanceTo(before[n]!) > 0.5);
    expect(moved.length).toBeLessThan(before.length / 10);
    expect(moved.filter(({ type }) => type !== 'trashBag').length).toBeLessThan(4);
    const awake = physics.props.filter(({ body }) => !body.isSleeping());
    const onLand = awake.filter((prop) => prop.type !== 'trashBag' && place(prop).y > 1);
    expect(onLand.map(({ type }) => type)).toEqual([]);
    expect(awake.length).toBeLessThan(before.length / 10);
    physics.clear();
  });

  it('catches what falls on streets and piers, and floats what falls beside them', () => {
    const pier = map.anchors.get('pier')?.[0];
    const street = map.layout.roads?.find(({ x, z }) => Math.hypot(x, z) < 60);
    if (!pier || !street) throw new Error('The city has lost its piers or its streets');
    const onPier = physics.addProp('barrel', pier.clone().setY(pier.y + 3));
    const onStreet = physics.addProp(
      'crate',
      new V(street.x, map.heightAt(street.x, street.z) + 6, street.z),
    );
    const atSea = physics.addProp('crate', new V(map.bounds.maxX - 6, 2, 0));
    letPass(10);
    expect(place(onPier).y).toBeCloseTo(topOf(pier.x, pier.z) + 0.475, 1);
    expect(topOf(pier.x, pier.z)).toBeGreaterThan(map.heightAt(pier.x, pier.z) + 0.5);
    expect(place(onStreet).y).toBeCloseTo(map.heightAt(street.x, street.z) + 0.45, 1);
    expect(Math.abs(place(atSea).y)).toBeLessThan(1);
    expect([onPier, onStreet, atSea].map(({ body }) => body.isSleeping())).toEqual([true, true, false]);
  });
});
