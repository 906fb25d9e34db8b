// Test fixture: a real world on the flat map, with the player out of the way.
import type { GameMode } from '#game/modes/gameMode.ts';
import type { NpcBrainOptions } from '#game/npcs/npcOperations.ts';
import type { NpcSpawnOptions } from '#game/npcs/spawnNpc.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { createTestWorld, type TestWorldOptions } from '#testing/testWorld.ts';

export type NpcRound = Awaited<ReturnType<typeof createNpcRound>>;

export async function createNpcRound(options?: TestWorldOptions) {
  const { world, player, step, problems } = await createTestWorld(options);
  const { game } = world.mode as GameMode;
  game.actors.remove(player);
  for (const team of ['red', 'blue']) game.factions.define(team);
  game.factions.setRelationship('red', 'blue', 'hostile');

  const spawn = (role: string, x = 0, z = 0, rest: NpcSpawnOptions<NpcBrainOptions> = {}): Character =>
    game.npc.spawn({ role, at: { x, y: 0, z }, heading: 0, ...rest });
  return {
    world,
    game,
    step,
    problems,
    spawn,
    /** An enemy of "red" that does nothing. */
    dummy(x: number, z: number, team = 'blue'): Character {
      const character = spawn('civilian', x, z, { team });
      game.npc.release(character);
      return character;
    },
    active: (character: Character) => game.npc.inspect(character)?.active,
    /** Steps until the condition holds. Returns whether it did within the time. */
    until(condition: () => unknown, seconds: number): boolean {
      const end = world.time + seconds;
      while (!condition() && world.time < end) step();
      return Boolean(condition());
    },
  };
}
