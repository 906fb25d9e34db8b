import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import { WalkingWorld } from '../../characterEntity/testing/walkingWorld.ts';
import { kitMap } from '../../testing/kitMap.ts';

const world = new WalkingWorld(kitMap(() => {}));
const hit = (character: Character, x: number, y: number, z: number): boolean =>
  character.hitTest(new V(x, y, z));

test('the hitbox follows the lean', () => {
  const character = world.act(world.character(), 1, { lean: 1 });
  expect(hit(character, 0.5, 1.4, 0)).toBe(true);
  expect(hit(character, 0.5, 0.4, 0)).toBe(false);
  expect(hit(character, -0.4, 1.4, 0)).toBe(false);
});

test('the prone hitbox is long and low', () => {
  const character = world.act(world.character(), 1, { prone: true });
  expect(hit(character, 0, 0.3, -0.9)).toBe(true);
  expect(hit(character, 0, 0.3, -1)).toBe(false);
  expect(hit(character, 0.35, 0.3, 0)).toBe(false);
  expect(hit(character, 0, 0.6, 0)).toBe(false);
  // A shot over the legs meets the head.
  expect(hit(character, 0, 0.5, 0.5)).toBe(false);
  expect(hit(character, 0, 0.5, -0.7)).toBe(true);
});

test('bodies of another shape turn with their facing, and the dead are not hit', () => {
  const bear = world.character();
  bear.body = { ...bear.body, hitbox: { width: 1.1, length: 2.9, offsetZ: 0.25 } };
  expect([hit(bear, 0, 1, -1.6), hit(bear, 0, 1, 1.3), hit(bear, 0.6, 1, 0)]).toEqual([true, false, false]);
  bear.yaw = Math.PI / 2;
  expect([hit(bear, -1.6, 1, 0), hit(bear, 0, 1, 0.6)]).toEqual([true, false]);
  bear.setState('dead');
  expect(hit(bear, 0, 1, 0)).toBe(false);
});
