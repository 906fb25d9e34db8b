/*
 * Checks `createTestWorld` itself: the objects given for the map can be hit, a bundled mode
 * starts, and an error thrown by a mode is reported instead of stopping the simulation.
 */
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { modePackage } from './testContent.ts';
import { createTestWorld } from './testWorld.ts';

test('the player stands at the origin of a map with the given objects', async () => {
  const { world, player, step } = await createTestWorld({
    mapData: { objects: [{ type: 'block', position: [0, 1, -5], size: [4, 2, 2] }] },
  });
  step(1);
  expect(player.pos.length()).toBeLessThan(1);
  // The block is 2 m deep around z -5, so the ray from the origin meets its near side at z -4.
  expect(world.rayStatic(new V(0, 1, 0), new V(0, 0, -1), 10)?.t).toBeCloseTo(4);
});

test('a bundled team mode runs on the flat map', async () => {
  const { player } = await createTestWorld({ mode: 'war' });
  expect(player.team).toBe('north');
  expect(player.pos.z).toBeLessThan(-30);
});

test("failures of a test's own mode are collected", async () => {
  const files = modePackage(
    'faulty',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode { update(dt) { super.update(dt); throw new Error('oops'); } }`,
  );
  const { step, problems } = await createTestWorld({ mode: 'faulty', files });
  step();
  // `splice(0)` also empties the list, as anything left in it fails the test at the end.
  expect(problems.splice(0)).toEqual([expect.stringContaining('oops')]);
});
