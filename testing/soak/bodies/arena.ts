// The worlds in which the search runs. Each is built once, and reset before every run, so that a run repeats alone.
import { PlayerView } from '#client/camera/playerView.ts';
import { mulberry32 } from '#core/random.ts';
import type { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { REPRODUCIBLE_PATHS, startRound } from '../../bench/warRound.ts';
import { type ContentOptions, modePackage } from '../../testContent.ts';
import { meshMapData } from './meshMap.ts';

/** Metres that a player covers in a run, and more. */
const REACH = 40;

const MODE = `
  import { GameMode } from '../../js/sdk/modes.js';
  export default class extends GameMode {
    static views = ['first', 'third'];
    join(participant) {
      this.spawnParticipant(participant, this.game.map.start());
    }
  }`;

const MAPS = {
  /** Port Ember. */
  city: (): ContentOptions => ({ map: 'city' }),
  /** Houses and meshes. */
  meshes: (): ContentOptions => ({ map: 'flat', mapData: meshMapData() }),
};
export type ArenaId = keyof typeof MAPS;

export type SearchedWorld = World & { view: PlayerView };

/** A world with one local player. */
export interface Arena {
  readonly world: SearchedWorld;
  /** Caught by the world's guard. */
  readonly problems: string[];
}

/** What to install for an arena. */
export const arenaContent = (id: ArenaId): ContentOptions => ({
  ...MAPS[id](),
  mode: 'bodies',
  files: modePackage('bodies', MODE, { type: 'mode', label: 'Bodies' }),
});

/** A world with that content becomes an arena. */
export const arenaIn = ({ world, problems }: { world: World; problems: string[] }): Arena => ({
  world: Object.assign(world, { view: new PlayerView(world) }),
  problems,
});

export async function buildArena(id: ArenaId): Promise<Arena> {
  const round = await startRound(1, arenaContent(id), REPRODUCIBLE_PATHS);
  round.world.join({ name: 'You', local: true });
  return arenaIn(round);
}

/** Starts a new round, in which chance and time begin again. */
export function resetArena({ world }: Arena, seed: number): Character {
  Object.assign(world, { random: mulberry32(seed), time: 0, tick: 0 });
  world.reset({ mode: 'bodies' });
  world.state = 'play';
  world.view = new PlayerView(world);
  const { player } = world;
  if (!player) throw new Error('The mode gave the local participant no character');
  return player;
}

/** Removes the props and boats that a short run can't reach, since simulating them all takes most of the time. */
export function keepNear({ world }: Arena, point: V): void {
  const isFar = ({ x, z }: { readonly x: number; readonly z: number }): boolean =>
    Math.hypot(x - point.x, z - point.z) > REACH;
  const { physics } = world;
  for (const prop of [...(physics?.props ?? [])])
    if (isFar(prop.body.translation())) physics?.removeProp(prop);
  for (const boat of world.boats) if (isFar(boat)) boat.dispose();
  world.boats = world.boats.filter((boat) => !isFar(boat));
}
