import { expect, test } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import { wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { AIController } from '#simulation/npc/ai/aiController.ts';
import { Course } from '#testing/obstacleCourse.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { addDummy, addNpc } from './testing/basicNpcs.ts';

test('with the longest steps, a sprinter passes its waypoints without turning back', async () => {
  const { objects } = new Course().add('block', [30, 0, 0], [12, 3, 1]);
  const { world } = await createTestWorld({ mapData: { objects } });
  for (let n = 0; n < 6; n++) {
    const { c } = addNpc(world, [27 + 0.9 * n, -10], {
      idle: (ai) => ai.moveToward(30, 10, { sprint: true }),
    });
    for (let steps = 0; steps < 100 && c.pos.z < 9; steps++) {
      const { z } = c.pos;
      world.simulate(0.1);
      expect(c.pos.z).toBeGreaterThan(z - 0.3);
    }
    expect(c.pos.z).toBeGreaterThanOrEqual(9);
    world.removeCharacter(c);
  }
});

test('a stroller waits for a door instead of giving up', async () => {
  const { objects, goals } = new Course().at(30, 0).yard(1.2);
  const { world, step } = await createTestWorld({ mapData: { objects } });
  const ai = addNpc(world, [30, -10], { idle: (ai) => ai.strollAround(ai.dt) });
  Object.assign(ai, { pause: 0, stroll: goals[0] });
  for (let n = 0; n < 100 && ai.stroll; n++) step(0.2);
  expect(ai.c.pos.z).toBeGreaterThan(-1);
});

test('on a map with one start, strollers stay apart instead of gathering there', async () => {
  const { world, step } = await createTestWorld();
  const strollers = [-40, 40].map((x) => addNpc(world, [x, 0], { idle: (ai) => ai.strollAround(ai.dt) }));
  step(40);
  for (const { c } of strollers) expect(c.pos.length()).toBeGreaterThan(10);
  expect(strollers[0]?.c.pos.x).not.toBe(-40);
});

test('strollers are still around after ten minutes', async () => {
  const { world } = await createTestWorld({ mapData: newMap({ size: 256 }).data });
  const strollers = [-20, 0, 20].map((x) => addNpc(world, [x, 0], { idle: (ai) => ai.strollAround(ai.dt) }));
  while (world.time < 600) world.simulate(0.1);
  for (const [n, { c }] of strollers.entries())
    expect(c.pos.distanceTo(new V(20 * n - 20, 0, 0))).toBeLessThan(25);
});

test('a stroller that falls off a platform strolls on below it', async () => {
  const { objects } = new Course().add('block', [0, 0, 0], [60, 4, 60]);
  const { world, step } = await createTestWorld({ mapData: { objects } });
  const { c } = addNpc(world, [0, 12], { idle: (ai) => ai.strollAround(ai.dt) });
  c.pos.y = 4;
  step(10);
  const place = c.pos.set(0, 0, 32).clone();
  step(60);
  expect(c.pos.distanceTo(place)).toBeGreaterThan(2);
});

test("a stroller who can't leave a roof walks about on it", async () => {
  const { objects } = new Course().add('block', [0, 0, 0], [6, 4, 6]);
  const { world, step } = await createTestWorld({ mapData: { objects } });
  const { c } = addNpc(world, [0, 0], { idle: (ai) => ai.strollAround(ai.dt) });
  let walked = 0;
  for (const place = c.pos.setY(4).clone(); world.time < 60; place.copy(c.pos)) {
    step(1);
    walked += c.pos.distanceTo(place);
  }
  expect(c.pos.y).toBe(4);
  expect(walked).toBeGreaterThan(6);
});

test('a patrol whose goal lies deep inside a building picks another when its route ends', async () => {
  const { objects } = new Course().add('block', [30, 0, 30], [26, 5, 26]);
  const { world, step } = await createTestWorld({ mapData: { objects } });
  const ai = addNpc(world, [30, 5], { idle: (ai) => ai.patrol(ai.dt) });
  const goal = new V(30, 0, 30);
  Object.assign(ai, { offset: { x: 0, z: 0 } });
  ai.squad.goal = goal;
  step(15);
  expect(ai.squad.goal).not.toBe(goal);
});

test.each([
  ['it was sent to', 20, 0],
  // There it looks for enemies on all sides.
  ['the mode picked', 65, 6],
])('a helicopter hovers over the place that %s without spinning', async (how, height, radians) => {
  const { world, step } = await createTestWorld();
  const heli = world.addVehicle('heli', 'blue', 0, new V(-20, 0, 20));
  const ai = addNpc(world, [-20, 26]);
  world.vehicles[0]?.enter(ai.c);
  step(0.5);
  if (how === 'the mode picked') Object.assign(world.mode ?? {}, { pickGoal: () => new V(20, 0, 20) });
  else ai.moveToward(20, 20);
  step(20);
  let turned = 0;
  for (let n = 0; n < 120; n++) {
    const { heading } = heli;
    step(0.25);
    turned += Math.abs(wrapAngle(heli.heading - heading));
  }
  expect(heli.pos.distanceTo(new V(20, height, 20))).toBeLessThan(8);
  expect(turned).toBeCloseTo(radians, 0);
});

test('an NPC that keeps strafing at a wall paces instead of vibrating', async () => {
  const { objects } = new Course().add('block', [33, 0, 0], [1, 3, 20]);
  const { world, step } = await createTestWorld({ mapData: { objects } });
  const { c } = addNpc(world, [30, 0], { idle: (ai) => (ai.c.input.moveX = 0.45) });
  let reversals = 0;
  for (let n = 0; n < 600; n++) {
    const { moveX } = c.input;
    step();
    if (moveX * c.input.moveX < 0) reversals++;
  }
  expect(reversals).toBeGreaterThan(0);
  expect(reversals).toBeLessThan(10);
});

test('stuck NPCs that step aside onto a kerb stop there instead of turning to and fro', async () => {
  const { objects } = new Course().add('block', [0, 0, 0], [6, 0.45, 60]);
  const { world, step } = await createTestWorld({ mapData: { objects } });
  const walkers = Array.from({ length: 8 }, (_, n) => {
    const idle = (ai: AIController) => ai.moveToward(3.8, 60);
    return addNpc(world, [3.8, 6 * n - 24], { idle }).c;
  });
  const places = walkers.map(({ pos }) => pos.clone());
  for (let n = 0; n < 95; n++) {
    step();
    for (const [i, place] of places.entries()) walkers[i]?.pos.copy(place);
  }
  let turns = 0;
  for (let n = 0; n < 40; n++) {
    const yaws = walkers.map(({ yaw }) => yaw);
    step();
    turns += walkers.filter(({ yaw }, i) => Math.abs(wrapAngle(yaw - (yaws[i] ?? 0))) > 2).length;
  }
  expect(walkers.filter(({ pos }) => pos.y > 0.4).length).toBeGreaterThan(0);
  expect(turns).toBe(0);
});

test('at a corner, an NPC with a knife goes on around it while the straight way to its target opens and closes', async () => {
  const { objects } = new Course().add('block', [30, 0, 0], [6, 1.2, 1]);
  const { world, step } = await createTestWorld({ mapData: { objects } });
  const enemy = addDummy(world, 'red', 33, 2);
  const { c } = addNpc(world, [33, -3], { items: ['knife'], enemy });
  let turns = 0;
  for (let n = 0; n < 90 && c.pos.distanceTo(enemy.pos) > 2; n++) {
    enemy.placeOnGround(new V(n % 4 < 2 ? 33 : 33.5, 0, 2));
    const { yaw } = c;
    step();
    if (Math.abs(wrapAngle(c.yaw - yaw)) > 0.35) turns++;
  }
  expect(c.pos.distanceTo(enemy.pos)).toBeLessThan(3);
  expect(turns).toBeLessThan(5);
});

test('an NPC holds its fire while its muzzle is behind a wall that it can see over', async () => {
  const { objects } = new Course().add('block', [30, 0, -1], [6, 1.58, 0.4]);
  const { world, step } = await createTestWorld({ mapData: { objects } });
  const enemy = addDummy(world, 'red', 30, -11);
  enemy.scriptDamageProtected = true;
  const ai = addNpc(world, [30, 0], { items: ['rifle'], enemy });
  ai.think = () => ai.fireAtVisibleTarget();
  const impacts: number[] = [];
  world.effects.shot = (_from, to) => impacts.push(-to.z);
  step(10);
  expect(ai.target).toBe(enemy);
  expect(impacts.filter((metres) => metres < 2)).toEqual([]);
});
