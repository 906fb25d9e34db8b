/*
 * Checks how a mode's stamina setting turns into a policy, and what that policy does to
 * characters. The first tests call the resolver directly, for merged values and for error
 * messages. The others set `modeClass` on a new walking world before the character acts, let time
 * pass, and read its state, its stamina or the reported problems.
 */
import { expect, test } from 'vitest';
import { WalkingWorld } from '../../characterEntity/testing/walkingWorld.ts';
import { kitMap } from '../../testing/kitMap.ts';
import { canAffordJump } from './stamina.ts';
import { DEFAULT_STAMINA, resolveStaminaPolicy } from './staminaPolicy.ts';

test('a mode changes single numbers of the standard rules', () => {
  // Without a setting, the shared frozen default itself is returned, not a copy.
  expect(resolveStaminaPolicy(undefined)).toBe(DEFAULT_STAMINA);
  // An empty section is valid and changes nothing.
  const policy = resolveStaminaPolicy({ jump: { cost: 15 }, swim: {} });
  expect(policy).toEqual({ ...DEFAULT_STAMINA, jump: { ...DEFAULT_STAMINA.jump, cost: 15 } });
  expect(Object.isFrozen(policy.jump)).toBe(true);
});

// The map shows that being an object is not enough, and `toString` that inherited names don't
// count as settings. `enabled` is no section: only the value false turns stamina off.
test.each<[unknown, string]>([
  [true, 'Mode stamina must be null, false or a plain object'],
  [new Map(), 'Mode stamina must be null, false or a plain object'],
  [{ run: {} }, 'Unknown stamina section: run'],
  [{ enabled: false }, 'Unknown stamina section: enabled'],
  [{ sprint: [] }, 'Stamina sprint must be a plain object'],
  [{ sprint: { toString: 1 } }, 'Unknown stamina setting: sprint.toString'],
  [{ sprint: { drain: 1001 } }, 'Stamina sprint.drain must be a number from 0 to 1000'],
  [{ sprint: { recoverAt: 101 } }, 'Stamina sprint.recoverAt must be a number from 0 to 100'],
  [{ jump: { whenExhausted: 1 } }, 'Stamina jump.whenExhausted must be true or false'],
])('refuses %o', (value, problem) => {
  expect(() => resolveStaminaPolicy(value)).toThrow(problem);
});

test('with stamina disabled characters sprint and jump for ever, and still drown', () => {
  const world = new WalkingWorld(kitMap(() => {}, { heightAt: (x) => (x > 12 ? -9 : 0) }));
  world.modeClass = { stamina: false };
  const character = world.character();
  world.act(character, 2, { moveY: 1, sprint: true });
  expect([character.sprinting, character.stamina]).toEqual([true, 100]);
  // Emptied by hand, to show that neither jumping nor exhaustion looks at the points any more.
  character.stamina = 0;
  expect([canAffordJump(character), world.act(character, 0.1).exhausted]).toEqual([true, false]);
  world.water = 0;
  character.placeOnGround({ x: 14, y: 0, z: 0 });
  // Swimming drains stamina even when the policy is disabled, so 30 s in deep water are fatal.
  expect(world.act(character, 30).state).toBe('dead');
});

test('where swimming is free, nobody drowns who comes exhausted', () => {
  const world = new WalkingWorld(kitMap(() => {}, { heightAt: () => -4 }));
  // With no drain the swim reserve is 5 × 0 = 0 points, so the character gets none and has to
  // survive at zero.
  world.modeClass = { stamina: { swim: { moveDrain: 0, idleDrain: 0 } } };
  world.water = 0;
  const character = world.character();
  character.stamina = 0;
  expect(world.act(character, 5, { moveY: 1, sprint: true }).state).toBe('swim');
});

test('invalid mode rules fall back to the defaults', () => {
  const world = new WalkingWorld(kitMap(() => {}));
  world.modeClass = { stamina: { sprint: 5 } };
  expect(world.act(world.character(), 1, { moveY: 1, sprint: true }).stamina).toBeCloseTo(78);
  // A setting that throws is not cached, so each reading of the policy fails anew, yet only one
  // problem may be listed.
  expect(world.problems).toHaveLength(1);
});
