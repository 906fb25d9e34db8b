import { expect, test, vi } from 'vitest';
import { Events } from '#core/events.ts';
import { V } from '#core/vector.ts';
import { playWorldEvents } from './eventSounds.ts';
import type { SoundWorld } from './soundWorld.ts';

const player = {};

test.each([
  ["a player's own gun", { player, character: player }, true],
  ["somebody else's gun", { player, character: {} }, false],
  ['an unseen gunner', { player, character: undefined }, false],
  ['an unseen gunner, for a viewer without a body', { player: undefined, character: undefined }, false],
])('a vehicle sounds from where it stands, except for its gunner: %s', (_, { player, character }, local) => {
  const world = { events: new Events(), player } as unknown as SoundWorld;
  const play = vi.fn();
  playWorldEvents(world, play);
  const pos = new V(300, 0, 0);
  world.events.emit('vehicleShot', { pos, rate: 1, volume: 1, character } as never);
  expect(play).toHaveBeenCalledWith('gunshot', pos, expect.objectContaining({ local }));
});
