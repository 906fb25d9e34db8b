/*
 * Checks that BodyRegistry completes a partial definition from the human body, freezes the result,
 * and keeps nothing of a definition it refuses. The bear is the valid body that several refusals
 * vary. Each test makes its own registry, so none depends on another.
 */
import { expect, test } from 'vitest';
import { BodyRegistry } from './bodyRegistry.ts';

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
const bear = {
  height: 1.8,
  eyeHeight: 1.35,
  radius: 0.85,
  health: 260,
  hitbox: { width: 1.1, length: 2.9, offsetZ: 0.25 },
  capabilities: { items: false, vehicles: false, crouch: false, lean: false, jump: false },
  naturalWeapon: claws,
};
/**
 * The least that a part needs; offset, shape and gait are optional.
 */
const part = { at: [0, 1, 0], size: [1, 1, 1], color: 0x885522 };

test('a body inherits omitted fields from the human body and is frozen', () => {
  const bodies = new BodyRegistry();
  const body = bodies.define('forest.bear', bear);
  expect(body).toMatchObject({ id: 'forest.bear', label: 'Human', walkSpeed: 3.5, health: 260 });
  // The bear doesn't mention prone: it follows crouch, which is false, and not the human's true.
  expect(body.capabilities).toMatchObject({ items: false, crouch: false, prone: false });
  // The bear has a hitbox of its own and names no zones, so the human's are dropped.
  expect(body.hitZones).toBeUndefined();
  expect(bodies.get('forest.bear')).toBe(body);
  expect(bodies.list()).toEqual(['human', 'forest.bear']);
  // Assigning to a frozen object throws. If the hitbox were missing, the empty object would accept
  // the width and the test would fail.
  expect(() => Object.assign(body.hitbox ?? {}, { width: 9 })).toThrow(TypeError);
  // The registry freezes a copy, so the caller's object stays as it was.
  expect(Object.isFrozen(bear.hitbox)).toBe(false);
  // A name that plain objects inherit must not pass for a body.
  expect(() => bodies.get('toString')).toThrow('Unknown body: toString');
});

// The first failed check gives the message. An eyeHeight of 2 is within its own limit, for
// example, and fails only against the height of 1.8.
test.each([
  ['human', {}, 'Invalid or duplicate body: human'],
  ['1st', {}, 'Invalid or duplicate body: 1st'],
  ['a', { height: 60 }, 'Body a: invalid height'],
  ['a', { height: Number.POSITIVE_INFINITY }, 'Body a: invalid height'],
  ['a', { health: 200_000 }, 'Body a: invalid health'],
  ['a', { height: 1.8, eyeHeight: 2 }, 'Body a: dimensions do not fit'],
  ['a', { hitZones: 'constructor' }, 'Body a: unknown hitZones layout'],
  ['a', { hitbox: { width: 1, length: 0 } }, 'Body a: invalid hitbox length'],
  ['a', { visual: { parts: Array(129).fill(part) } }, 'Body a: visual needs 1–128 parts'],
  ['a', { visual: { parts: [{ ...part, size: [1, 0, 1] }] } }, 'Body a: invalid visual size'],
  ['a', { visual: { parts: [{ ...part, shape: 'cone' }] } }, 'Body a: invalid visual part'],
  ['a', { capabilities: { jump: 1 } }, 'Body a: capabilities must be booleans'],
  ['a', { ...bear, naturalWeapon: undefined }, 'Body a: a body without items needs a natural weapon'],
  ['a', { ...bear, naturalWeapon: { ...claws, name: '' } }, 'Body a: natural weapon must be named melee'],
  ['a', { ...bear, naturalWeapon: { ...claws, arc: 0 } }, 'Body a: invalid natural weapon arc'],
  ['a', { ...bear, naturalWeapon: { ...claws, hitAt: 0.5, swing: 0.4 } }, 'Body a: hitAt exceeds swing'],
])('refuses %s %o', (id, definition, problem) => {
  const bodies = new BodyRegistry();
  expect(() => bodies.define(id, definition)).toThrow(problem);
  expect(bodies.list()).toEqual(['human']);
});
