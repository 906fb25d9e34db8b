import { expect, test } from 'vitest';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import { flickeringShapes } from '#testing/flicker/flickeringShapes.ts';
import { findInteraction } from '../../interaction/findInteraction.ts';
import { kitMap } from '../../testing/kitMap.ts';
import { bathingHut } from './bathingHut.ts';

test.each([0, Math.PI, 0.7])('people walk into a hut once its door is open (turned by %f)', (yaw) => {
  const doorDefinitions: MapObject[] = [];
  const map = kitMap((kit) => {
    doorDefinitions.push(bathingHut(kit, { x: 2, z: -3, yaw, color: 0xc8553d }, 'hut'));
  });
  const world = new SmallWorld(Object.assign(map, { doorDefinitions }));
  world.doors.restore();
  const [ahead, aside] = [Math.sin(yaw), Math.cos(yaw)];
  const character = world.character(2 + ahead * 2.6, -3 + aside * 2.6);
  // Yaw 0 looks along −z, so a character with the hut's yaw faces into it.
  character.yaw = yaw;
  const distance = () => Math.hypot(character.pos.x - 2, character.pos.z + 3);

  character.input.moveY = 1;
  world.pass(1.5);
  expect(distance()).toBeGreaterThan(1.5);
  const offer = findInteraction(character, world);
  expect(offer?.label).toBe('Open bathing hut');
  offer?.run();
  world.pass(1.5);
  expect(distance()).toBeLessThan(0.6);
  expect(world.problems).toEqual([]);
});

test('none of its boards flicker', () => {
  expect(flickeringShapes((kit) => bathingHut(kit, { x: 0, z: 0, color: 0xc8553d }, 'hut'))).toEqual([]);
});
