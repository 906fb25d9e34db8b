import { expect, it, vi } from 'vitest';
import { kitMap } from '../testing/kitMap.ts';
import { Physics } from './physics.ts';
import { LooseWorld } from './testing/looseWorld.ts';

const init = vi.hoisted(() => vi.fn(() => Promise.reject(new Error('no memory'))));
vi.mock('@dimforge/rapier3d-compat', () => ({ init }));

it('worlds run without physics if the engine fails to load, with no retry', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const worlds = [new LooseWorld(kitMap(() => {})), new LooseWorld(kitMap(() => {}))];
  expect(await Promise.all(worlds.map((world) => Physics.create(world)))).toEqual([undefined, undefined]);
  expect(init).toHaveBeenCalledTimes(1);
  expect(warn.mock.calls).toEqual([1, 2].map(() => ['Physics is off:', new Error('no memory')]));
});
