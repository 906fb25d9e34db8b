import { expect, test } from 'vitest';
import { WalkingWorld } from '../../characterEntity/testing/walkingWorld.ts';
import { kitMap } from '../../testing/kitMap.ts';

const AHEAD = { moveY: 1 };
const empty = (): WalkingWorld => new WalkingWorld(kitMap(() => {}));

test('walks where it looks, and runs until it is out of breath', () => {
  const world = empty();
  const walker = world.act(world.character(), 2, AHEAD);
  expect(walker.pos.z).toBeCloseTo(-7, 1);
  expect(walker).toMatchObject({ state: 'ground', moving: true, stamina: 100 });

  const runner = world.act(world.character(0, 15), 2, { ...AHEAD, sprint: true });
  expect(runner.pos.z).toBeCloseTo(15 - 3.5 * 1.8 * 2, 1);
  expect(runner.stamina).toBeCloseTo(100 - 44, 0);
  runner.yaw = 1.5;
  world.act(runner, 3, { ...AHEAD, sprint: true });
  expect(runner).toMatchObject({ exhausted: true, sprinting: false });
  world.act(runner, 1.5);
  expect(runner.exhausted).toBe(true);
  world.act(runner, 1);
  expect(runner.exhausted).toBe(false);
});

test('climbs steps as high as its legs allow, and no higher', () => {
  const world = new WalkingWorld(
    kitMap((kit) => {
      for (let n = 1; n <= 4; n++) kit.platform(0, -n, 4, 1, 0, n * 0.7);
      kit.solid(8, -4, 4, 1, 0, 0, 1);
      kit.platform(8, -4, 4, 1, 0, 1);
    }),
  );
  expect(world.act(world.character(), 1.2, AHEAD).pos.y).toBeCloseTo(2.8);
  const stopped = world.act(world.character(8), 2, AHEAD);
  expect(stopped.pos.y).toBe(0);
  expect(stopped.pos.z).toBeCloseTo(-3.5 + stopped.radius, 1);
});

test('comes up when it is put below the ground', () => {
  const world = empty();
  const character = world.character();
  character.pos.y = -5;
  expect(world.act(character, 1 / 60).pos.y).toBe(0);
});

test('is not thrown out from under a ceiling to which the ground would lift it', () => {
  const world = new WalkingWorld(kitMap((kit) => kit.solid(0, 0, 3, 3, 0, 1.2, 3)));
  const character = world.character();
  character.pos.y = -0.8;
  expect(world.act(character, 1).pos).toMatchObject({ x: 0, z: 0 });
});

test('falls off edges with the speed that it had, and jumps', () => {
  const world = new WalkingWorld(kitMap((kit) => kit.platform(0, 0, 4, 4, 0, 5)));
  const character = world.character(0, 0, 5);
  world.act(character, 0.65, AHEAD);
  expect(character.state).toBe('air');
  expect(character.vel.z).toBeCloseTo(-3.5, 0);
  world.act(character, 1, AHEAD);
  expect(character).toMatchObject({ state: 'ground', pos: { y: 0 } });

  expect(character.jump()).toBe(true);
  let highest = 0;
  for (let n = 0; n < 60; n++) highest = Math.max(highest, world.act(character, 1 / 60).pos.y);
  expect(highest).toBeCloseTo(6.4 ** 2 / 36, 0);
  expect(character.state).toBe('ground');
});

test.each([20, 30, 60, 144])('jumps equally high at %i frames a second', (rate) => {
  const world = empty();
  const character = world.character();
  character.jump();
  let highest = 0;
  while (character.state === 'air') {
    highest = Math.max(highest, world.act(character, 1 / rate, {}, 1 / rate).pos.y);
  }
  expect(Math.abs(highest - 1.085)).toBeLessThan(0.01);
});

test('lands on a floor however long the steps are', () => {
  const world = new WalkingWorld(kitMap((kit) => kit.platform(0, 0, 4, 4, 0, 5)));
  for (const dt of [1 / 120, 1 / 60, 0.1]) {
    const character = world.character(0, 0, 5);
    character.pos.y = 15;
    character.setState('air');
    expect(world.act(character, 2, {}, dt).pos.y).toBe(5);
  }
});

test.each([
  ['runs', 1 / 60, false],
  ['runs in long steps', 0.1, false],
  ['jumps', 1 / 60, true],
  ['jumps in long steps', 0.1, true],
])('does not tunnel through thin walls when it %s', (_name, dt, jumps) => {
  const world = new WalkingWorld(kitMap((kit) => kit.solid(0, -3, 40, 0.05, 0, 0, 3)));
  for (const yaw of [0, 0.4, 1.2]) {
    const character = world.character();
    character.yaw = yaw;
    for (let t = 0; t < 3; t += dt) {
      if (jumps) character.jump();
      world.act(character, dt, { ...AHEAD, sprint: true }, dt);
    }
    expect(character.pos.z).toBeGreaterThan(-3);
  }
});

test.each([30, 60])('lands beside a wall on a floor that ends before it, at %i frames a second', (rate) => {
  const world = new WalkingWorld(
    kitMap((kit) => {
      kit.platform(0, 0, 6, 6, 0, 3);
      kit.solid(0, -4, 6, 1.3, 0, 0, 9);
    }),
  );
  const character = world.act(world.character(0, 0, 3), 1, AHEAD);
  for (let n = 0; n < 3; n++) {
    character.jump();
    expect(world.act(character, 1, AHEAD, 1 / rate)).toMatchObject({ state: 'ground', pos: { y: 3 } });
  }
});

test('jumps onto what is chest high, and no higher than the ceiling', () => {
  const world = new WalkingWorld(
    kitMap((kit) => {
      kit.solid(0, -3, 4, 2, 0, 0, 1.4);
      kit.platform(0, -3, 4, 2, 0, 1.4);
      kit.platform(9, 0, 6, 6, 0, 2.5);
    }),
  );
  const climber = world.act(world.character(), 0.4, AHEAD);
  climber.jump();
  expect(world.act(climber, 0.6, AHEAD)).toMatchObject({ state: 'ground', pos: { y: 1.4 } });

  const indoors = world.character(9);
  indoors.jump();
  let highest = 0;
  for (let n = 0; n < 30; n++) highest = Math.max(highest, world.act(indoors, 1 / 60).pos.y);
  expect(highest).toBeGreaterThan(0.1);
  expect(highest).toBeLessThan(2.2 - indoors.bodyHeight);
  expect(indoors).toMatchObject({ state: 'ground', pos: { y: 0 } });
});

test.each([4, 1])('an overhang stops a character %i m behind its edge without ejecting it', (depth) => {
  // A wide beam over ground that rises only behind the beam's edge.
  const heightAt = (_x: number, z: number): number => Math.max(0, -z - depth) / 4;
  const map = kitMap((kit) => kit.solid(0, -6, 30, 10, 0, 2, 4), { heightAt });
  const world = new WalkingWorld(map);
  const character = world.character();
  for (let n = 0; n < 240; n++) {
    const { z } = character.pos;
    const { pos } = world.act(character, 1 / 60, AHEAD);
    expect([pos.x, pos.z <= z, pos.z > z - 0.1]).toEqual([0, true, true]);
  }
  expect(character.pos.z).toBeCloseTo(-depth - 0.2, 1);
  expect(world.act(character, 1, { ...AHEAD, crouch: true }).pos.z).toBeLessThan(-depth - 1);
  character.yaw = Math.PI;
  expect(world.act(character, 3, AHEAD).pos.z).toBeGreaterThan(0);
});

test('leaves a gap that is too narrow for it, such as between a chair and a wall', () => {
  const world = new WalkingWorld(
    kitMap((kit) => {
      kit.solid(0, -1, 3, 0.2, 0, 0, 3);
      kit.solid(0, -0.015, 0.46, 0.05, 0, 0, 1);
    }),
  );
  for (const yaw of [Math.PI / 2, -Math.PI / 2]) {
    const character = world.character(0, -0.49);
    Object.assign(character, { yaw, prone: 1 });
    world.act(character, 4, { ...AHEAD, prone: true }, 1 / 30);
    expect(Math.abs(character.pos.x)).toBeGreaterThan(1);
  }
});

test('stays prone when dropping down a step in a low passage', () => {
  const world = new WalkingWorld(
    kitMap((kit) => {
      kit.platform(0, 2, 4, 4, 0, 0.45);
      kit.solid(0, 0, 4, 20, 0, 1.88, 4);
    }),
  );
  const character = world.character(0, 1, 0.5);
  character.crouch = 1;
  const states = new Set<string>();
  for (let n = 0; n < 90; n++) states.add(world.act(character, 1 / 60, { ...AHEAD, crouch: true }).state);
  expect([...states]).toEqual(['ground', 'air']);
  expect(character).toMatchObject({ crouch: 1, pos: { x: 0, y: 0 } });
  expect(character.pos.z).toBeGreaterThan(-3);
});

test('stays in the world whatever its controller writes', () => {
  const world = empty();
  const character = world.character(2, 3);
  world.act(character, 0.1);
  world.act(character, 0.1, { moveX: Number.NaN, moveY: 1e300, lean: Number.NaN });
  character.yaw = Number.POSITIVE_INFINITY;
  world.act(character, 0.1, AHEAD);
  character.vel.x = Number.NaN;
  character.setState('air');
  world.act(character, 0.1);
  character.placeOnGround({ x: Number.NaN, y: 0, z: 0 });
  character.yaw = 1e300;
  world.act(character, 0.1);
  expect(Math.abs(character.yaw)).toBeLessThan(4);
  expect(character.pos.distanceTo(world.character(2, 3).pos)).toBeLessThan(1);
  expect(world.problems).toHaveLength(2);
});

test('an error aborts the step for that character only', () => {
  const world = empty();
  const [broken, other] = [world.character(), world.character(5, 5)];
  Object.defineProperty(broken, 'item', { value: undefined });
  world.act(broken, 1, AHEAD);
  expect(world.act(other, 1, AHEAD).pos.z).toBeCloseTo(1.5, 1);
  expect(world.problems).toHaveLength(1);
});
