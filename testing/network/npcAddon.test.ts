import { expect, test } from 'vitest';
import { addonPackage } from '../testContent.ts';
import { ARENA } from './arenaMode.ts';
import { simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

test("what an addon's listener adds to the world exists once in a player's window", async () => {
  const addon = addonPackage(
    'risen',
    `export default {
      id: 'risen', version: '1.0.0',
      install(api) {
        api.events.on('died', ({ character }) => api.npc.spawn({ at: character.pos, name: 'Risen' }));
        api.events.on('died', async ({ character }) => {
          await undefined;
          api.npc.spawn({ at: character.pos, name: 'Late' });
        });
        api.events.on('died', ({ character }) => character.world.addVehicle('tank', '', 0, character.pos));
        api.events.on('died', ({ character }) => character.world.pickups.spawnCash(character.pos, 50));
        api.events.on('died', ({ character }) => {
          const { pos } = character;
          character.world.ordnance.fire({ pos, vel: pos.clone().setY(90), def: { gravity: 1 } });
        });
      },
    };`,
  );
  const server = await createTestServer({}, { files: { ...ARENA.files, ...addon } });
  const { run, join } = simulateNetwork(server);
  const ann = await join('Ann');
  ann.real().die();
  run(1);
  await Promise.resolve();
  run(1);
  const { characters, vehicles, pickups, ordnance } = ann.world;
  expect(characters.map(({ name }) => name)).toEqual(['Ann', 'Risen', 'Late']);
  expect([vehicles.length, pickups.list, ordnance.list]).toEqual([1, [], []]);
});
