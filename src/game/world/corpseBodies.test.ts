import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { V } from '#core/vector.ts';
import { Physics } from '#simulation/physics/physics.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { SmallWorld } from './testing/smallWorld.ts';

const POOL_LEVEL = 4;

async function createWorld(
  hasPhysics: boolean,
  isFlooded = false,
  map = kitMap(() => {}),
): Promise<SmallWorld> {
  const world = new SmallWorld(map);
  world.waveHeight = () => (isFlooded ? POOL_LEVEL : -Infinity);
  if (hasPhysics) world.physics = await Physics.create(world);
  onTestFinished(() => {
    world.dispose();
    expect(world.problems).toEqual([]);
  });
  return world;
}

function kill(character: ReturnType<SmallWorld['character']>) {
  character.die();
  const corpse = character.corpse!;
  return { corpse, body: corpse.body!, points: Object.values(corpse.body!.points) };
}

describe.each([
  ['in the physics engine', true],
  ['without physics', false],
])('a body %s', (_name, hasPhysics) => {
  it('tips over backwards, sleeps, and bleeds and wakes when it is shot', async () => {
    const world = await createWorld(hasPhysics);
    const { corpse, body, points } = kill(world.character());
    world.pass(10);
    expect(body.points.neck.z - body.points.pelvis.z).toBeGreaterThan(0.5);
    expect([body.sleeping, points.every(({ y }) => y > 0.05 && y < 0.35)]).toEqual([true, true]);

    const before = corpse.position.clone();
    const shot = world.hitscan(before.clone().setY(3), new V(0, -1, 0), 10, world.character(9, 9));
    expect(shot.effect).toBe('blood');
    const burst = vi.spyOn(world.effects, 'burst');
    shot.prop?.hit(shot.point, new V(1, 1, 0), 100);
    expect(burst.mock.calls.map(([at, kind]) => [at, kind])).toEqual([[shot.point, 'blood']]);
    expect(body.sleeping).toBe(false);
    world.pass(0.2);
    expect(corpse.position.x).toBeGreaterThan(before.x);
  });

  it('comes to rest within seconds of the fatal shot', async () => {
    const world = await createWorld(hasPhysics);
    const { body } = kill(world.character());
    body.push(new V(1, 0, 0), 10, body.points.neck);
    world.pass(4);
    expect(body.sleeping).toBe(true);
  });

  it('falls alike at every frame rate', async () => {
    const heads: V[] = [];
    for (const rate of [30, 144]) {
      const world = await createWorld(hasPhysics);
      const { body } = kill(world.character());
      world.pass(0.5, 1 / rate);
      heads.push(body.points.head);
    }
    expect(heads[0]!.distanceTo(heads[1]!)).toBeLessThan(0.01);
  });

  it('ignores invalid pushes, and keeps its pose while frozen until it is pushed', async () => {
    const world = await createWorld(hasPhysics);
    world.corpses.configure({ maxActiveBodies: 0 });
    const { body } = kill(world.character());
    const pose = body.snapshot();
    const up = new V(0, 1, 0);
    const invalid = [
      [undefined, 4],
      [new V(), 4],
      [new V(Number.NaN, 0, 0), 4],
      [up, 0],
      [up, Number.NaN],
    ] as const;
    expect(invalid.filter(([direction, strength]) => body.push(direction, strength))).toEqual([]);
    world.pass(1);
    expect(body.snapshot()).toEqual(pose);
    expect([body.push(up), body.frozen]).toEqual([true, false]);
  });

  it('stays down if the character was prone', async () => {
    const world = await createWorld(hasPhysics);
    const { points } = kill(Object.assign(world.character(), { prone: 1 }));
    expect(Math.max(...points.map(({ y }) => y))).toBeLessThan(0.3);
    const heightAt = (_x: number, z: number) => 0.4 * z;
    Object.assign(world.map, { heightAt });
    const onSlope = kill(Object.assign(world.character(), { prone: 1 })).points;
    expect(Math.min(...onSlope.map(({ x, y, z }) => y - heightAt(x, z)))).toBeGreaterThan(0.08);
    Object.assign(world.map, { heightAt: (_x: number, z: number) => Math.max(0, -5 * (z + 0.5)) });
    const { head, neck } = kill(Object.assign(world.character(), { prone: 1 })).body.points;
    expect(head.distanceTo(neck), 'at the foot of a cliff').toBeCloseTo(0.25, 1);
  });

  it('falls from a crouch without standing up first', async () => {
    const world = await createWorld(hasPhysics);
    const { points, body } = kill(Object.assign(world.character(), { crouch: 1 }));
    const top = () => Math.max(...points.map(({ y }) => y));
    expect(top()).toBeLessThan(1.25);
    world.pass(6);
    expect(top()).toBeLessThan(0.4);
    expect(body.points.head.distanceTo(body.points.footL)).toBeGreaterThan(1.3);
  });

  it('floats in deep water and can be looted there, as can its bag', async () => {
    const world = await createWorld(hasPhysics, true);
    const [swimmer, drowning] = [world.character(), world.character(9)];
    world.pass(0.2);
    drowning.stamina = 0;
    const { corpse } = kill(swimmer);
    world.pass(6);
    expect([swimmer.diedOn, swimmer.lootable, corpse.floating]).toEqual(['water', true, true]);
    expect(Math.abs(corpse.position.y - POOL_LEVEL)).toBeLessThan(0.15);
    const areShown = [swimmer, drowning].map(({ model }) => model.group.visible);
    expect(areShown, 'animals are shown through their model').toEqual([true, true]);
    world.corpses.toBag(corpse);
    world.pass(0.1);
    expect(corpse.position.y).toBeCloseTo(POOL_LEVEL + 0.06);
  });

  it('lies lengthwise in a boat and rides with it until it sinks', async () => {
    const world = await createWorld(hasPhysics);
    const boat = world.rowboat(0, 0, Math.PI / 2);
    const sailor = world.character();
    sailor.board(boat, new V(0, 0.2, 1));
    const { corpse, body } = kill(sailor);
    world.pass(6);
    const head = boat.toLocal(body.points.head, new V());
    expect(head.toArray()).toEqual([expect.closeTo(0, 0), expect.closeTo(0.28, 1), expect.closeTo(-0.4, 0)]);
    boat.x = 10;
    boat.physicsBody?.setTranslation(boat.pos.clone().setX(10), true);
    world.pass(0.1);
    expect(corpse.position.x).toBeGreaterThan(8);
    expect(boat.toLocal(body.points.head, new V()).distanceTo(head)).toBeLessThan(0.02);
    const onDeck = corpse.position.y;
    boat.damage(1000);
    world.pass(1);
    expect([corpse.boat, corpse.position.y < onDeck - 0.1]).toEqual([undefined, true]);
  });
});

it.each([0, 3])('two who die in one place, %d s apart, do not lie inside each other', async (seconds) => {
  const world = await createWorld(true);
  const [first, second] = [world.character(), world.character()];
  const one = kill(first).body;
  world.pass(seconds);
  const other = kill(second).body;
  world.pass(8);
  const trunk = ({ points: { head, neck, pelvis } }: typeof one) => [head, neck, pelvis];
  const distances = trunk(one).flatMap((point) => trunk(other).map((near) => near.distanceTo(point)));
  expect(Math.min(...distances)).toBeGreaterThan(0.33);
  expect([one.sleeping, other.sleeping]).toEqual([true, true]);
});

it.each([20, 30])('who falls forward lies stretched out, after a push of %d N·s', async (strength) => {
  const world = await createWorld(true);
  const { body } = kill(world.character());
  body.push(new V(0, 0, -1), strength, body.points.neck);
  world.pass(6);
  expect(body.points.neck.distanceTo(body.points.footL)).toBeGreaterThan(1.1);
});

it('a body neither slides on a tilted deck nor is thrown aside when the boat sinks', async () => {
  const world = await createWorld(false);
  world.waveHeight = (x) => 0.05 * x;
  const boat = world.rowboat();
  const sailor = world.character();
  sailor.board(boat, new V(0, 0.2, 1));
  const { corpse } = kill(sailor);
  const moved = (seconds: number): number => {
    const before = corpse.position.clone();
    world.pass(seconds);
    return Math.hypot(corpse.position.x - before.x, corpse.position.z - before.z);
  };
  world.pass(1);
  expect(moved(6)).toBeLessThan(0.1);
  boat.sink();
  expect(moved(1)).toBeLessThan(0.3);
});

it.each([1.4, 2.2])('a body does not hang from an edge at a height of %d m', async (height) => {
  const roof = kitMap((kit) => kit.solid(0, -4.6, 10, 10, 0, 0, height));
  const world = await createWorld(true, false, roof);
  const { body, points } = kill(world.character(0, 0, height));
  body.push(new V(0, 0, 1), 20, body.points.neck);
  world.pass(6);
  expect(Math.max(...points.map(({ y }) => y))).toBeLessThan(0.8);
});

it('people jump and get up over a body', async () => {
  const world = await createWorld(true);
  const { corpse } = kill(world.character());
  world.pass(6);
  const { x, z } = corpse.position;
  const soldier = world.character(x, z);
  soldier.jump();
  world.pass(0.3);
  expect(soldier.pos.y).toBeGreaterThan(0.8);
  world.pass(1);
  soldier.input.crouch = true;
  world.pass(1);
  expect(soldier.stance).toBe('crouch');
  soldier.input.crouch = false;
  world.pass(1);
  expect(soldier.stance).toBe('stand');
});

it('an explosion wakes a body, and a bag leaves nothing in the physics engine', async () => {
  const world = await createWorld(true);
  const { rw } = world.physics!;
  const counts = () => [rw.bodies.len(), rw.colliders.len(), rw.impulseJoints.len()];
  const before = counts();
  const { corpse, body } = kill(world.character());
  world.pass(10);
  world.explode(new V(-1, 0, 1), { damage: 100, radius: 5 });
  expect(body.sleeping).toBe(false);
  world.corpses.toBag(corpse);
  expect(counts()).toEqual(before);
});
