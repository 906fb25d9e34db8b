import type { Vector3Like, Vector3Tuple } from '#core/vector.ts';
import type { ConsoleActor, ConsoleGame, ConsoleParticipant } from '../consoleGame.ts';

export interface FakeActor extends ConsoleActor {
  alive: boolean;
  readonly name: string;
  readonly at: Vector3Like;
  readonly look?: Vector3Like;
}

/** A fake game with the given actors that records the calls made to it. */
export function fakeGame(actors: readonly FakeActor[]): {
  readonly game: ConsoleGame;
  readonly done: unknown[][];
  /** Spawned entities in order. Delete one from the list to simulate its despawning. */
  readonly things: object[];
} {
  const done: unknown[][] = [];
  const things: object[] = [];
  const make = (...what: unknown[]): object => {
    done.push(what);
    const thing = {};
    things.push(thing);
    return thing;
  };
  const remove = (thing: unknown): void => {
    if (!things.includes(thing as object)) throw new Error('Gone');
  };
  const game: ConsoleGame = {
    playing: true,
    map: { spawnPoints: [{}, {}], objectiveSites: [{}] },
    catalog: { list: (kind) => [{ id: `${kind}-1`, label: 'First' }] },
    items: {
      get(id) {
        if (id === 'nothing') throw new Error(`Unknown item: ${id}`);
        return { kind: ['rifle', 'cannon'].includes(id) ? 'gun' : 'ammo' };
      },
    },
    gear: { allowed: (_actor, id) => id !== 'nuke' },
    equipment: {
      give(actor, id) {
        done.push(['give', actor, id]);
        return id !== 'cannon';
      },
      carry: (...what) => done.push(['carry', ...what]),
    },
    actors: {
      all: () => actors,
      inspect: (actor) => ({ name: (actor as FakeActor).name, position: (actor as FakeActor).at }),
      eye: (actor) => (actor as FakeActor).at,
      direction: (actor) => (actor as FakeActor).look ?? { x: 0, y: 0, z: -1 },
      place: (...what) => done.push(['place', ...what]),
      remove,
    },
    combat: { lineOfSight: (_from, to) => to.y === 0 },
    spawn: { nearest: () => undefined },
    npc: { spawn: (options) => make('npc', options) },
    vehicles: {
      create(type, options) {
        if (type === 'ufo') throw new Error('Unknown vehicle type: ufo');
        return make('vehicle', type, options);
      },
      remove,
    },
    sandbox: {
      list: () => [{ id: 'prop:crate', label: 'Crate' }],
      create: (id, at) => make(id, at),
      remove: (_kind, thing) => remove(thing),
    },
  };
  return { game, done, things };
}

export const fakeActor = (name: string, [x, y, z]: Vector3Tuple = [0, 0, 0]): FakeActor => ({
  name,
  alive: true,
  team: 'red',
  at: { x, y, z },
});

export const playing = (character?: FakeActor): ConsoleParticipant => ({
  id: 1,
  name: 'Ann',
  alive: character?.alive ?? false,
  character,
});
