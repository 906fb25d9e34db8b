import { describe, expect, it } from 'vitest';
import { HUMAN_BODY } from '#content/definitions/bodyDefinition.ts';
import { V } from '#core/vector.ts';
import type { MovementContext } from '#simulation/controls/movementController.ts';
import { deck } from '#simulation/map/city/docks.ts';
import { loadEngine } from '#simulation/physics/engine.ts';
import { Physics } from '#simulation/physics/physics.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { SmallWorld } from '../testing/smallWorld.ts';
import { bodyFits, openSpotFor } from './bodyNavigation.ts';

const sea = (depth: number) =>
  new SmallWorld(kitMap(() => {}, { size: 40, ocean: true, heightAt: () => -depth }));

describe('a yard with a wall, a post and a bridge', () => {
  const map = kitMap((kit) => {
    kit.solid(5, 0, 2, 2, 0, 0, 3, 'metal');
    kit.circle(0, 5, 0.5, 2, 'stone');
    kit.platform(0, -6, 4, 4, 0, 3);
  });
  const world = new SmallWorld(map);

  it('supports a character that can step onto it', () => {
    expect([2.1, 2.2, Infinity].map((from) => world.groundHeight(0, -6, from))).toEqual([0, 3, 3]);
  });

  it.each([
    ['the wall', 5, 0, 3],
    ['the post', 0, 5, 2],
  ])('has its ground below %s, whose top carries only what comes down on it', (_, x, z, top) => {
    expect([top, 1000, Infinity].map((from) => world.groundHeight(x, z, from))).toEqual([0, 0, 0]);
    expect([top - 0.1, top, 1000].map((from) => world.landingHeight(x, z, from))).toEqual([0, top, top]);
    expect([top, 1000].map((from) => new SmallWorld(map).character(x, z, from).pos.y)).toEqual([top, 0]);
  });

  it('lets a parachute that a package defines land on the wall', () => {
    const garden = new SmallWorld(map);
    garden.packages.controls.define(
      'movement',
      'parachute',
      {
        apiVersion: 1,
        step({ actor, dt, groundHeight, move, motion }: MovementContext) {
          const [x, y, z] = actor.position;
          const height = y - groundHeight(x, z);
          if (height > 0) move([0, -Math.min(height, 6 * dt), 0]);
          else motion('ground');
        },
      },
      'test',
    );
    const character = garden.character(5, 0, 3);
    character.movementController = 'parachute';
    character.pos.y = 8;
    character.setState('air');
    garden.pass(2);
    expect([character.state, ...character.pos]).toEqual(['ground', 5, 3, 0]);
  });

  it.each([
    ['the wall', [5, 1, 0], 'metal', undefined],
    ['the air over the wall', [5, 3.1, 0], undefined, undefined],
    ['the post', [0.3, 1, 5], 'stone', undefined],
    ['the bridge', [0, 2.9, -6], 'wood', 'wood'],
    ['the air under the bridge', [0, 2.6, -6], undefined, undefined],
    ['the ground', [0, -0.1, 0], 'dirt', 'dirt'],
  ] as const)('tells what fills %s', (_, place, solid, soft) => {
    const point = new V(...place);
    expect([world.solidAt(point), world.softAt(point)]).toEqual([solid, soft]);
  });

  it.each([
    ['out of the wall', [3.9, 0, 0], 0.45, [3.55, 0]],
    ['past the wall on its roof', [3.9, 3, 0], 0.45, [3.9, 0]],
    ['out of the post', [0, 0, 4.4], 0.45, [0, 4.05]],
    ['out of a wall that only wide ones touch', [0, 0, 0], 4.5, [-0.5, 0]],
  ] as const)('keeps bodies %s', (_, place, radius, [x, z]) => {
    const pos = new V(...place);
    world.pushOut(pos, 1.95, radius);
    expect(pos.x).toBeCloseTo(x);
    expect(pos.z).toBeCloseTo(z);
  });

  it('pushes wide parts of vehicles out of what lies between their heights', () => {
    const pushed = [
      [0, 2],
      [3.1, 4],
    ].map(([y0 = 0, y1 = 0]) => {
      const pos = new V(2, 7, 0);
      world.pushCircle(pos, 3, y0, y1);
      return pos.toArray();
    });
    expect(pushed).toEqual([
      [1, 7, 0],
      [2, 7, 0],
    ]);
  });

  it('reports headroom', () => {
    const stand = (x: number, z: number, y = 0) => ({ pos: new V(x, y, z), radius: 0.45 });
    expect(world.canOccupyHeight(stand(0, -6), 1.95)).toBe(true);
    expect(world.canOccupyHeight(stand(0, -6, 1), 1.95)).toBe(false);
    expect(world.canOccupyHeight(stand(0, -6, 1), 1.4)).toBe(true);
    expect(world.canOccupyHeight(stand(0, -3.6, 1), 1.95)).toBe(false);
    expect(world.canOccupyHeight(stand(0, -3.55, 1), 1.95), 'leaning against its side').toBe(true);
    expect(world.canOccupyHeight(stand(2.33, -3.67, 1), 1.95), 'beside its corner').toBe(true);
    expect(world.canOccupyHeight(stand(0, -6, 0.74), 1.95), 'where one can walk upright').toBe(true);
  });

  it('finds open ground, and teammates', () => {
    const spot = world.openSpot(5, 0);
    expect(world.nav.walkable(spot.x, spot.z, spot.y)).toBe(true);
    expect(world.openSpot(500, 0, 2)).toEqual({ x: 500, y: 2, z: 0 });
    const [a, b, c] = [world.character(0, 0), world.character(3, 0), world.character(4, 4)];
    world.character(1, 0, 0, { team: 'others' });
    expect(world.teamNear(a, 5)).toEqual([a, b]);
    b.setState('dead');
    expect(world.teamNear(a, 6)).toEqual([a, c]);
  });

  it('builds navigation for large bodies over several steps, once a round', () => {
    const bear = { ...HUMAN_BODY, id: 'bear', radius: 0.85, height: 1.8 };
    const [character, first, second] = [world.character(), world.character(), world.character()];
    character.body = { ...HUMAN_BODY, id: 'soldier', health: 300 };
    first.body = bear;
    second.body = bear;
    expect(world.navigationFor(character).nav).toBe(world.nav);
    const ways = world.navigationFor(first);
    expect(ways.nav, 'at first that of humans').toBe(world.nav);
    character.body = { ...bear, id: 'elk' };
    const next = world.navigationFor(character);
    while (ways.nav === world.nav) world.simulate(1 / 60);
    expect(next.nav, 'one grid after another').toBe(world.nav);
    while (next.nav === world.nav) world.pass(0.1);
    expect(ways.nav.clearance).toBeCloseTo(0.95);
    expect(ways.paths.baseNav).toBe(ways.nav);
    expect(world.navigationFor(second)).toBe(ways);
    world.clearRound();
    expect(world.navigationFor(first)).not.toBe(ways);
  });

  it.each([
    ['a body that fits where it is asked for', 0.2, { x: 3.4, z: 0 }],
    ['a large one beside the wall', 0.85, { x: 2.5, z: 0.5 }],
    ['one that is too large for the yard', 20, undefined],
  ])('finds open ground for %s', (_, radius, spot) => {
    const body = { ...HUMAN_BODY, id: 'animal', radius };
    const found = openSpotFor(map, body, new V(3.4, 0, 0));
    expect(found && { x: found.x, z: Math.abs(found.z) }).toEqual(spot);
    expect(bodyFits(map, body, new V(3.4, 0, 0))).toBe(found?.x === 3.4);
  });
});

it('two pieces of a fence push straight away from it, wherever they meet', () => {
  for (const middles of [
    [-1, 1],
    [1, -1],
  ]) {
    const map = kitMap((kit) => {
      for (const x of middles) kit.solid(x, 0, 2, 0.12, 0, 0, 1.2);
    });
    const world = new SmallWorld(map);
    for (const x of [-0.04, 0.04]) {
      const pos = new V(x, 0, 0.07);
      world.pushOut(pos);
      expect([pos.x, pos.z]).toEqual([expect.closeTo(x), expect.closeTo(0.51)]);
    }
  }
});

it('a vehicle presses nobody through a wall or below stairs', () => {
  const map = kitMap((kit) => {
    kit.solid(0, 3.5, 8, 0.1, 0, 0, 3);
    for (let n = 1; n < 6; n++) kit.platform(0, -2.6 - 0.3 * n, 8, 0.3, 0, 0.3 * n);
  });
  const world = new SmallWorld(map);
  // Its front is beyond the wall, and its back on the stairs.
  world.tank();
  const pressed = [2.9, -2.7].map((z) => {
    const pos = new V(0, 0, z);
    world.pushOut(pos);
    return [pos.z, world.groundHeight(0, pos.z, pos.y)];
  });
  expect(pressed).toEqual([
    [expect.closeTo(3), 0],
    [expect.closeTo(-4.05), expect.closeTo(1.5)],
  ]);
});

describe('props overhead', () => {
  it.each([0, 0.7])('keep a prone character from standing up, also %f m aside', async (x) => {
    const world = new SmallWorld();
    world.physics = new Physics(await loadEngine(), world);
    const character = world.character();
    character.input.crouch = true;
    world.pass(0.5);
    const crate = world.physics.addProp('crate', new V(x, 1.5, 0));
    crate.body.setBodyType(world.physics.R.RigidBodyType.Fixed, false);
    character.input.crouch = false;
    world.pass(0.5);
    expect(character.crouch).toBe(1);
    world.physics.removeProp(crate);
    world.pass(0.5);
    expect(character.crouch).toBe(0);
    world.dispose();
  });
});

describe('water', () => {
  it.each([
    [1.2, true],
    [0.8, false],
  ])('of %f m at sea is deep: %s', (depth, isDeep) => {
    expect(sea(depth).isDeepWater(0, 0)).toBe(isDeep);
  });

  it('inland is as deep as its ground, and nowhere else', () => {
    const pond = (x: number) => (x > 0 ? 0.5 : undefined);
    const world = new SmallWorld(
      kitMap(() => {}, { heightAt: (x) => (x > 0 ? -1 : 0), waterHeightAt: pond }),
    );
    expect([world.isDeepWater(3, 0), world.isDeepWater(-3, 0)]).toEqual([true, false]);
    expect([world.waveHeight(3, 0), world.waveHeight(-3, 0)]).toEqual([0.5, -Infinity]);
  });

  it.each([
    ['climb onto a jetty that they can reach', 0.8, 'ground'],
    ['stop at the side of a higher one', 1.6, 'swim'],
  ])('lets swimmers %s, with their eyes outside the planks', (_, top, state) => {
    const map = kitMap((kit) => deck(kit, 0, -17, 6, 30, 0, top), {
      size: 80,
      ocean: true,
      heightAt: () => -9,
    });
    const world = new SmallWorld(map);
    const character = world.character(0.5, 1);
    character.enterWater();
    character.input.moveY = 1;
    const ahead = new V(0, 0, -0.1);
    for (let n = 0; n < 300; n++) {
      world.simulate(1 / 60);
      expect(world.solidAt(character.eyeWorld(new V()).add(ahead))).toBeUndefined();
    }
    expect([character.state, character.pos.z < -2]).toEqual([state, state === 'ground']);
  });

  it.each([1.15, 2])('lets waders under a jetty %d m high swim on, and get back', (top) => {
    const map = kitMap((kit) => deck(kit, 0, -17, 6, 30, 0, top), {
      size: 80,
      ocean: true,
      heightAt: (_x, z) => Math.min(0, z) / 20 - 0.6,
    });
    const world = new SmallWorld(map);
    const character = world.character(0.5, 1);
    Object.assign(character, { crouch: 1 });
    Object.assign(character.input, { crouch: true, moveY: 1 });
    for (let n = 0; n < 600; n++) {
      const { x, z } = character.pos;
      world.simulate(1 / 60);
      expect(Math.hypot(character.pos.x - x, character.pos.z - z)).toBeLessThan(0.1);
    }
    expect([character.state, character.pos.z < -20]).toEqual(['swim', true]);
    character.yaw = Math.PI;
    world.pass(15);
    expect([character.state, character.pos.z > 0]).toEqual(['ground', true]);
  });

  it('lets those who jump into the water under a jetty swim out, instead of throwing them to its edge', () => {
    const map = kitMap((kit) => deck(kit, 0, 0, 8, 30, 0, 1), {
      size: 80,
      ocean: true,
      heightAt: () => -9,
    });
    const world = new SmallWorld(map);
    const character = world.character(0.5, 1);
    character.pos.y = -0.5;
    character.setState('air');
    Object.assign(character, { yaw: Math.PI / 2 }).input.moveY = 1;
    for (let n = 0; n < 180; n++) {
      const { x, z } = character.pos;
      world.simulate(1 / 60);
      expect(Math.hypot(character.pos.x - x, character.pos.z - z)).toBeLessThan(0.1);
    }
    expect([character.state, character.pos.x < -4]).toEqual(['swim', true]);
  });

  it('lets boats push swimmers aside at low frame rates, instead of running over them', () => {
    const world = sea(9);
    const boat = world.rowboat();
    const { pos, input } = Object.assign(world.character(0, 6), { state: 'swim' });
    input.moveY = 1;
    for (let n = 0; n < 60; n++) {
      boat.speed = 8;
      world.simulate(1 / 30);
      const aside = pos.clone();
      boat.pushOut(aside);
      expect(aside.distanceTo(pos)).toBeLessThan(0.7);
    }
  });

  it('keeps swimmers off a quay that ends at a wall before they can stand', () => {
    const map = kitMap(
      (kit) => {
        deck(kit, 0, -7, 30, 10, 0, 0.5);
        kit.solid(0, -3.35, 30, 2, 0, 0, 5);
      },
      { size: 80, ocean: true, heightAt: () => -9 },
    );
    const world = new SmallWorld(map);
    const character = world.character();
    character.enterWater();
    character.input.moveY = 1;
    for (let n = 0; n < 300; n++) {
      world.simulate(1 / 60);
      expect(character.state).toBe('swim');
    }
  });

  it('floats boats, which catch falling characters and block swimmers', () => {
    const world = sea(9);
    const boat = world.rowboat(10, 0);
    expect(world.findLanding(boat.toWorld(new V(0, 0.1, 1), new V()))).toMatchObject({
      boat,
      spot: { y: 0.2, z: expect.closeTo(1) },
    });
    expect(world.findLanding(new V(14, 0.3, 1))).toBeUndefined();
    const swimmer = new V(10.5, 0, 0);
    world.pushOut(swimmer);
    expect(swimmer.x).toBeCloseTo(11.7, 1);
    const tank = world.tank(-10, 0);
    const walker = tank.pos.clone().setX(-9);
    world.pushOut(walker);
    expect(walker.x).toBeCloseTo(-7.75);
  });
});
