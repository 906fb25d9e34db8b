import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { addonPackage } from '../testContent.ts';
import { ARENA } from './arenaMode.ts';
import { simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

test("what an addon's listener gives or hurts, it gives and hurts once, on the server", async () => {
  const addon = addonPackage(
    'martyrs',
    `export default {
      id: 'martyrs', version: '1.0.0',
      install(api) {
        api.events.on('died', ({ character, killer }) => {
          if (!killer.give('grenade')) throw new Error('No room');
          killer.inv.take('ammo9', 5);
          killer.give('lmg', 100, 0, { drop: true });
          const { head } = killer.inv.slots;
          if (head) killer.inv.remove(head);
          else killer.give('helmet');
          for (const other of api.world.near(character.pos, 20)) other.damage(60);
          for (const vehicle of character.world.vehicles) vehicle.damage(500);
        });
        api.events.on('died', ({ killer }) => {
          const { wallet } = api.gameplay;
          wallet.set(killer, wallet.get(killer) + 50);
        });
      },
    };`,
  );
  const server = await createTestServer({}, { files: { ...ARENA.files, ...addon } });
  const { run, join } = simulateNetwork(server);
  const [ann, bob] = [await join('Ann'), await join('Bob')];
  ann.real().carry('daypack', 1);
  ann.real().carry('ammo9', 30);
  server.world.addVehicle('tank', 'neutral', 0, new V(0, 0, -20));
  for (const name of ['Goat', 'Hen']) {
    const victim = server.world.addCharacter({ team: 'neutral', shirt: 0, name });
    run(1);
    victim.damage(1000, undefined, ann.real());
    run(1);
    ann.body().yaw++;
    run(1);
    expect(bob.replicaOf(ann.real()).inv.slots.head?.id).toBe(ann.real().inv.slots.head?.id);
    for (const { real } of [ann, bob]) real().health = 100;
  }
  const seen = ann.replicaOf(bob.real());
  expect([seen.alive, seen.model.group.visible]).toEqual([true, true]);
  expect(ann.world.vehicles[0]?.alive).toBe(true);
  expect(['grenade', 'ammo9'].map((id) => ann.body().inv.count(id))).toEqual([2, 20]);
  expect(ann.world.pickups.list).toEqual([]);
  expect(ann.body().cash).toBe(100);
  const services = () => Reflect.get(ann.world.packages.modeApi(), 'gameplay');
  expect(services).toThrow('Gameplay services are server authoritative');
});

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
