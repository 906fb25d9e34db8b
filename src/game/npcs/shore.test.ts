// NPCs beside the sea. The land ends at x = 0 and falls off to the depth of 8 m.
import { expect, test } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import { V } from '#core/vector.ts';
import { createTestWorld, type TestGame } from '#testing/testWorld.ts';
import { npcServices } from './testing/streetFight.ts';

function enterShore(metresPerMetreOfDepth: number): Promise<TestGame> {
  const { terrain } = newMap({ size: 128 }).data;
  const heights = terrain.heights.map((_, n) =>
    Math.max(-8, 0.5 - Math.max(0, (n % 17) * 8 - 64) / metresPerMetreOfDepth),
  );
  return createTestWorld({ mapData: { ocean: true, terrain: { ...terrain, heights } } });
}

test('a follower waits on the shore for a leader who swims', async () => {
  const { world, player, step } = await enterShore(1);
  player.placeOnGround(new V(24, 0, 0));
  const follower = npcServices(world).spawn({ role: 'follower', team: player.team, at: new V(-30, 0.5, 0) });
  npcServices(world).follow(follower, player);
  step(20);
  expect([player.state, follower.state]).toEqual(['swim', 'ground']);
  expect(follower.pos.x).toBeGreaterThan(-3);
});

test.each([2, 12])('NPCs come out of the water on a shore of 1 to %i', async (slope) => {
  const { world, step } = await enterShore(slope);
  const bathers = [0.8, 1.2, 1.6, 2.5].map((depth, n) => {
    const bather = npcServices(world).spawn({ role: 'civilian', at: new V(-30, 0.5, 10 * n) });
    bather.placeOnGround(new V((depth + 0.5) * slope, -depth, 10 * n));
    return bather.pos;
  });
  step(40);
  expect(bathers.filter(({ y }) => y < -0.2)).toEqual([]);
});

test.each([
  ['comes ashore', undefined],
  ['boards a boat that is nearer if there is an enemy, and shoots from it', 'red'],
])('a swimmer %s', async (_, enemies) => {
  const { world, player, step } = await enterShore(2);
  world.factions.begin({ red: { relations: { blue: 'hostile' } }, blue: { relations: { red: 'hostile' } } });
  player.team = enemies ?? 'blue';
  player.placeOnGround(new V(-5, 0.5, 0));
  player.scriptDamageProtected = true;
  world.addBoat('rowboat', { wood: 0, trim: 0 }, 20, 0);
  const swimmer = npcServices(world).spawn({ role: 'soldier', team: 'blue', at: new V(-30, 0.5, 0) });
  swimmer.placeOnGround(new V(12, 0, 0));
  swimmer.yaw = Math.PI / 2;
  const shots: boolean[] = [];
  world.events.on('shot', ({ character }) => shots.push(character.aboard));
  step(12);
  expect(swimmer.aboard).toBe(enemies !== undefined);
  expect(shots.includes(true)).toBe(enemies !== undefined);
  expect(swimmer.alive).toBe(true);
});

test.each([
  ['medic', 'soldier', 'npc.treat-wounded', 'red'],
  ['hunter', 'hostile', 'npc.hunt', 'blue'],
])('a %s gives up whom it can’t reach from the shore', async (_, role, behavior, team) => {
  const { world, player, step } = await enterShore(12);
  world.removeCharacter(player);
  world.factions.begin({ red: { relations: { blue: 'hostile' } }, blue: {} });
  const npc = npcServices(world);
  const visitor = npc.spawn({
    role,
    team: 'red',
    at: new V(0, 0.5, 0),
    loadout: ['smg', 'healTool'],
    brain: { profile: { huntRadius: 60 }, targeting: () => null },
  });
  const bather = world.addCharacter({ team, shirt: 0 });
  bather.placeOnGround(new V(15.6, -0.8, 0));
  const actions = Array.from({ length: 20 }, () => {
    bather.health = 20;
    step(0.5);
    return npc.inspect(visitor)?.active;
  });
  expect(actions).toContain(behavior);
  expect(actions.at(-1)).toBe('npc.patrol');
});
