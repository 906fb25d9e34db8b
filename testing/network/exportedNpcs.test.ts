// An addon exported by the NPC Workshop, installed on a server.
import { expect, test } from 'vitest';
import { exportNpcFiles } from '#content/projects/npcs/exportNpcs.ts';
import { NPC_BEHAVIORS } from '#content/projects/npcs/npcProject.ts';
import { GUARD, projectOf } from '#content/projects/npcs/testing/npcFixtures.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import { bundledPackage } from '../testContent.ts';
import { ARENA } from './arenaMode.ts';
import { simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

test('each behaviour acts as it says, and players see the exported model', async () => {
  const npcs = NPC_BEHAVIORS.map(({ id }) => ({
    ...GUARD,
    id,
    behavior: id,
    health: 250,
    equipment: ['glock', 'cargoPants'],
  }));
  const files = bundledPackage(exportNpcFiles(projectOf(...npcs)));
  const server = await createTestServer({}, { files: { ...ARENA.files, ...files } });
  const network = simulateNetwork(server);
  const player = await network.join('Ann');
  const victim = player.real();
  const { npc, factions } = (server.world.mode as GameMode).game;
  const spawn = (id: string, x: number) =>
    npc.spawn({ role: `my-npcs.${id}`, at: { x, y: 0, z: -8 }, team: 'other' });

  const [idle, civilian] = [spawn('none', -4), spawn('civilian', 4)];
  network.run(10);
  expect([idle.pos.x, idle.pos.z, idle.health]).toEqual([-4, -8, 250]);
  expect(Math.hypot(civilian.pos.x - 4, civilian.pos.z + 8)).toBeGreaterThan(1);
  expect(victim.health).toBe(victim.maxHealth);
  expect([idle.item.id, idle.reserveFor(idle.item) > 0]).toEqual(['glock', true]);
  expect(player.replicaOf(idle).modelId).toBe('my-npcs.none.model');

  factions.grudge(spawn('soldier', 0), victim, 60);
  network.run(8);
  expect(victim.health).toBeLessThan(victim.maxHealth);
});
