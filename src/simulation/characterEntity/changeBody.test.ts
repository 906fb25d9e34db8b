import { expect, test } from 'vitest';
import { BodyRegistry } from '#content/definitions/bodyRegistry.ts';
import type { RideableVehicle } from '#simulation/characters/rideables.ts';
import { kitMap } from '../testing/kitMap.ts';
import { WalkingWorld } from './testing/walkingWorld.ts';

const world = new WalkingWorld(kitMap(() => {}));
const bodies = new BodyRegistry();
world.packages = { ...world.packages, bodies };
const claws = {
  kind: 'melee',
  id: 'claws',
  name: 'Claws',
  damage: 35,
  range: 1.8,
  arc: 1.8,
  swing: 0.9,
  hitAt: 0.35,
  knockback: 8,
};
const capabilities = { items: false, vehicles: false, crouch: false };
bodies.define('bear', { health: 260, walkSpeed: 5, capabilities, naturalWeapon: claws });

test('changing body keeps the health fraction and adopts the new movement', () => {
  const character = world.character();
  const { model } = character;
  world.act(character, 1, { crouch: true });
  character.health = 50;
  character.setBody('bear');
  expect([character.health, character.crouch, character.item.id]).toEqual([130, 0, 'claws']);
  expect(character.model).not.toBe(model);
  const { z } = character.pos;
  expect(z - world.act(character, 1, { moveY: 1, crouch: true }).pos.z).toBeCloseTo(5);
  expect(() => character.setBody('wolf')).toThrow('Unknown body: wolf');
  expect(() => world.character(0, 0, 0, { bodyId: 'wolf' })).toThrow('Unknown body: wolf');
});

test('a seated character cannot change to a body without the vehicles capability', () => {
  const character = world.character();
  character.enterVehicle({ removeOccupant: () => {} } as unknown as RideableVehicle, 0);
  expect(() => character.setBody('bear')).toThrow('Leave the vehicle before changing to this body');
  expect(character.bodyId).toBe('human');
  const bear = world.character(0, 0, 0, { bodyId: 'bear' });
  expect(bear.enterVehicle({} as RideableVehicle, 0)).toBe(false);
});

test('players don’t see their own body, and every character gets a model of its role', () => {
  const player = world.character(0, 0, 0, { isPlayer: true });
  const vendor = world.character(0, 0, 0, { role: 'vendor' });
  expect([player.model.group.visible, vendor.model.group.visible]).toEqual([false, true]);
  expect(vendor.modelId).toBe('suit');
  player.participant = {};
  world.viewer = player.participant;
  expect([player.isViewer, vendor.isViewer]).toEqual([true, false]);
});
