import { expect, it } from 'vitest';
import { GameMode } from '#game/modes/gameMode.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import { registerCoreCommands } from '#session/console/commands/coreCommands.ts';
import { consoleContext } from '#session/console/consoleContext.ts';
import type { ConsoleGame } from '#session/console/consoleGame.ts';
import { ConsoleRegistry } from '#session/console/consoleRegistry.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import type { ModeServices } from '../modeServices.ts';

/** Compile-time check that the mode services satisfy the console's interface. */
const asked = (services: ModeServices): ConsoleGame => services;

it('the console reaches the round through the services of its mode', () => {
  const world = new SmallWorld();
  const registry = new ConsoleRegistry();
  registerCoreCommands(registry);
  const run = (line: string): string =>
    registry.execute(line, consoleContext(world), { mode: world.mode }).lines.join('\n');

  expect(JSON.parse(run('status'))).toMatchObject({ state: 'paused/ended', permission: 'developer' });
  expect(run('mapinfo')).toBe('No round is running');
  world.modes = { plain: GameMode };
  world.reset();
  world.state = 'play';
  expect(asked((world.mode as GameMode).game).playing).toBe(true);
  expect(JSON.parse(run('status'))).toMatchObject({ mode: 'plain', state: 'playing' });
  expect(run('players')).toBe('1 You');
  expect(run('teleport 3 50 4')).toBe('Teleported (floor height resolved)');
  expect(JSON.parse(run('position'))).toEqual({ x: 3, y: 0, z: 4 });
  expect(JSON.parse(run('nav debug'))).toMatchObject({ nearbyOpen: { y: 0 } });

  expect(JSON.parse(run('inspect me'))).toMatchObject({
    name: 'You',
    id: world.replication.id(world.player!),
  });
  const { pos, yaw } = world.player!;
  const bob = world.character(pos.x - Math.sin(yaw) * 9, pos.z - Math.cos(yaw) * 9, 0, { name: 'Bob' });
  expect(JSON.parse(run('inspect'))).toMatchObject({ name: 'Bob', id: world.replication.id(bob) });
  world.player!.die();
  expect(run('position')).toBe('You need a living character');
});

it('the console gives, spawns and cleans up installed content', async () => {
  const { world, player, step } = await createTestWorld();
  const registry = new ConsoleRegistry();
  registerCoreCommands(registry);
  const run = (line: string) => registry.execute(line, consoleContext(world)).lines;
  const counts = () =>
    [world.characters, world.vehicles, world.physics?.props ?? [], world.pickups.list].map(
      (list) => list.length,
    );

  expect(run('packages')).toContain('npc@1.2.0');
  expect(run('list roles "gun vendor"')).toEqual(['vendor — Gun Vendor']);
  expect(run('give shotgun')).toEqual(['Given shotgun']);
  expect(player.item.id).toBe('shotgun');

  const before = counts();
  for (const what of ['npc bear', 'vehicle tank', 'prop crate', 'item glock']) {
    expect(run(`spawn ${what}`)).toEqual([`Spawned ${what}`]);
    player.yaw += Math.PI / 2;
  }
  step();
  expect(counts()).toEqual(before.map((count) => count + 1));
  expect(run('cleanup')).toEqual(['Removed 4 console objects']);
  step();
  expect(counts()).toEqual(before);
});
