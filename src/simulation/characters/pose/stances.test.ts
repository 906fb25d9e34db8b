import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { WalkingWorld } from '../../characterEntity/testing/walkingWorld.ts';
import { kitMap } from '../../testing/kitMap.ts';

/** A ceiling over the northern half of the map, with its underside at the given height. */
const under = (ceiling: number): WalkingWorld =>
  new WalkingWorld(kitMap((kit) => kit.platform(0, -6, 10, 10, 0, ceiling + 0.3)));

test('crouches at once and lies down in its time', () => {
  const world = new WalkingWorld(kitMap(() => {}));
  const character = world.act(world.character(), 0.2, { crouch: true });
  expect(character).toMatchObject({ stance: 'crouch', bodyHeight: 1.95 - 0.55 });
  world.act(character, 0.25, { prone: true });
  expect(character).toMatchObject({ stance: 'stand', proneMoving: true });
  world.act(character, 0.37, { prone: true });
  expect(character).toMatchObject({ stance: 'prone', proneMoving: false });
  expect(character.bodyHeight).toBeCloseTo(0.55);
  expect(character.eyeWorld(new V()).toArray()).toEqual([0, 0.38, -0.75].map((at) => expect.closeTo(at)));
  const start = character.pos.z;
  expect(start - world.act(character, 1, { prone: true, moveY: 1 }).pos.z).toBeCloseTo(3.5 * 0.25);
});

test.each([{ prone: 0.028 }, { crouch: 0.134 }])(
  '%j, rounded up for a client, ends in the last step',
  (stance) => {
    const world = new WalkingWorld(kitMap(() => {}));
    const character = Object.assign(world.character(), stance);
    expect(world.act(character, 1 / 60, {})).toMatchObject({ prone: 0, crouch: 0 });
  },
);

test('the prone eye position stops at a wall', () => {
  const world = new WalkingWorld(kitMap((kit) => kit.box(0, 1, -1.5, 10, 2, 1, { solid: true })));
  const character = world.act(world.character(0, -0.5), 1, { prone: true });
  expect(character.eyeWorld(new V()).z).toBeCloseTo(-0.85);
});

test('a prone body keeps its feet out of walls, and stays on a ledge', () => {
  const map = kitMap((kit) => {
    kit.solid(0, 1, 30, 0.1, 0, 0, 9);
    kit.solid(4, -0.5, 4, 0.1, 0, 0, 9);
    kit.platform(8, 0.5, 4, 0.6, 0, 3);
  });
  const world = new WalkingWorld(map);
  const lie = (x: number, y = 0) => world.act(world.character(x, 0.5, y), 2, { prone: true }).pos;
  expect(lie(0).z).toBeCloseTo(0.05);
  // In the middle between two near walls.
  expect(lie(4).z).toBeCloseTo(0.25);
  expect(lie(8, 3).y).toBe(3);
});

test('the prone eye position keeps its distance from a wall beside it', () => {
  const world = new WalkingWorld(kitMap((kit) => kit.solid(1, 0, 1, 9, 0, 0, 3)));
  const character = world.act(world.character(), 1, { prone: true });
  for (character.yaw = -3; character.yaw < 3; character.yaw += 0.05) {
    expect(character.eyeWorld(new V()).x).toBeLessThan(0.5 - 0.14);
  }
});

test.each([{ prone: true }, { crouch: true }])(
  'the view never leaps when one leaves an edge with %j, and a step changes no stance',
  (input) => {
    for (const drop of [0.5, 0.75, 2]) {
      const world = new WalkingWorld(kitMap((kit) => kit.platform(0, 4, 4, 8, 0, drop)));
      const character = world.act(world.character(0, 0.3, drop), 1, input);
      const { stance } = character;
      let eye = character.eyeWorld(new V()).y;
      for (let step = 0; step < 90; step++) {
        world.act(character, 1 / 60, { ...input, moveY: 1 });
        const { y } = character.eyeWorld(new V());
        expect(Math.abs(y - eye)).toBeLessThan(0.2);
        eye = y;
        if (drop < 1) expect(character.stance).toBe(stance);
      }
      expect(character.pos.y).toBe(0);
    }
  },
);

test.each([
  [
    'stairs',
    kitMap((kit) => [1, 2, 3, 4, 5, 6].map((n) => kit.platform(0, -1 - 0.3 * n, 4, 0.3, 0, 0.2 * n))),
  ],
  [
    'the foot of steep stairs in a building',
    kitMap(
      (kit) => {
        kit.platform(0, 4.8, 4, 10, 0, 0);
        for (const n of [1, 2, 3, 4]) kit.platform(0, -0.075 - 0.25 * n, 4, 0.25, 0, -0.2 * n);
        kit.platform(0, -6.2, 4, 10, 0, -1);
      },
      { heightAt: () => -5 },
    ),
  ],
  ['the edge of a cliff', kitMap(() => {}, { heightAt: (_x, z) => Math.min(0, 5 * (z + 1.5)) })],
])('the prone eye position neither leaps nor gets into the ground at %s', (_, map) => {
  const world = new WalkingWorld(map);
  const character = world.act(world.character(), 1, { prone: true });
  let eye = character.eyeWorld(new V());
  for (let step = 0; step < 90; step++) {
    world.act(character, 1 / 60, { prone: true, moveY: 1 });
    const next = character.eyeWorld(new V());
    expect(Math.abs(next.y - eye.y)).toBeLessThan(0.25);
    eye = next;
    expect(eye.y - world.landingHeight(eye.x, eye.z, eye.y)).toBeGreaterThan(0.14);
  }
});

test.each([
  [1.5, 'crouch'],
  [0.9, 'prone'],
])('stays as low as a ceiling at %f m asks, until it is out from under it', (ceiling, stance) => {
  const world = under(ceiling);
  const character = world.character(0, 0);
  world.act(character, 1, { prone: true, crouch: true });
  world.act(character, 4, { prone: true, crouch: true, moveY: 1 });
  expect(world.act(character, 1, { crouch: true }).stance).toBe(stance);
  expect(world.act(character, 1).stance).toBe(stance);
  world.act(character, 8, { prone: stance === 'prone', moveY: -1 });
  expect(world.act(character, 1).stance).toBe('stand');
});

test('lies down on level ground alone, and judges the ground that it stands on', () => {
  const steep = (x: number): number => (x > 0 ? x * 0.55 : 0);
  const world = new WalkingWorld(kitMap((kit) => kit.platform(8, 8, 2.4, 2.4, 0, 9), { heightAt: steep }));
  const liesAt = (x: number, z: number, y: number): boolean => {
    const character = world.character(x, z, y);
    character.yaw = Math.PI / 2;
    return world.act(character, 0.7, { prone: true }).stance === 'prone';
  };
  expect(liesAt(-5, 0, 0)).toBe(true);
  expect(liesAt(5, 0, 5)).toBe(false);
  // A pier over that slope, also with the head over its edge.
  expect(liesAt(8, 8, 9)).toBe(true);
  expect(liesAt(6.9, 8, 9)).toBe(true);
});

test('a mode may forbid lying down or change its numbers', () => {
  const world = new WalkingWorld(kitMap(() => {}));
  const character = world.character();
  world.modeClass = { stances: { prone: { eyeHeight: 0.5, height: Number.NaN } } };
  world.act(character, 1, { prone: true });
  expect(character.eyeHeight).toBe(0.5);
  expect(character.bodyHeight).toBeCloseTo(0.55);
  world.modeClass = { stances: { prone: false } };
  expect(world.act(character, 0.1, { prone: true }).prone).toBe(0);
});

test('leans as far as walls let it, and not at a run', () => {
  const world = new WalkingWorld(kitMap((kit) => kit.solid(0.8, 0, 1, 4, 0, 0, 3)));
  const character = world.character();
  character.pos.x = 0;
  const lean = (side: number): number => world.act(character, 1, { lean: side }).lean;
  expect(lean(-1)).toBeCloseTo(-0.45);
  expect(character.eyeWorld(new V()).x).toBeCloseTo(character.pos.x - 0.45);
  const room = 0.3 - character.pos.x;
  expect(lean(1)).toBeCloseTo(Math.min(0.45, room - 0.15));
  world.act(character, 1 / 60, { lean: 1, sprint: true, moveY: 1 });
  expect(character.lean).toBe(0);
});
