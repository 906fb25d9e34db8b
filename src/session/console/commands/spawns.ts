import type { ConsoleGame, ConsoleParticipant, Point } from '../consoleGame.ts';
import { type EngineContext, gameOf, livingCaller } from './engineContext.ts';

type Kind = 'npc' | 'vehicle' | 'prop' | 'item';

/** The entities that one participant has spawned in one round. */
interface SpawnRecord {
  readonly round: number;
  readonly things: { readonly kind: Kind; readonly thing: unknown }[];
}

const MAX_SPAWNS = 128;
/** Metres in front of the caller. */
const SPAWN_DISTANCE = 6;

/** The `spawn` and `cleanup` commands, which share the record of spawned entities. */
export function spawnCommands(): {
  spawn(context: EngineContext, what: { kind: Kind; id: string }): string;
  cleanup(context: EngineContext): string;
} {
  const spawnsByParticipant = new WeakMap<ConsoleParticipant, SpawnRecord>();
  const thingsOf = (participant: ConsoleParticipant, round: number): SpawnRecord['things'] => {
    let made = spawnsByParticipant.get(participant);
    if (made?.round !== round) {
      made = { round, things: [] };
      spawnsByParticipant.set(participant, made);
    }
    return made.things;
  };
  return {
    spawn(context, { kind, id }) {
      const { participant, character } = livingCaller(context);
      const game = gameOf(context);
      const things = thingsOf(participant, context.round);
      if (things.length >= MAX_SPAWNS) throw new Error(`${MAX_SPAWNS} console spawns reached; use cleanup`);
      const { position } = game.actors.inspect(character);
      const look = game.actors.direction(character);
      const at: Point = {
        x: position.x + look.x * SPAWN_DISTANCE,
        y: position.y,
        z: position.z + look.z * SPAWN_DISTANCE,
      };
      things.push({ kind, thing: create(game, kind, id, at, participant) });
      return `Spawned ${kind} ${id}`;
    },
    cleanup(context) {
      const { participant, round } = context;
      if (!participant) throw new Error('Nobody has made anything here');
      const game = gameOf(context);
      const things = thingsOf(participant, round).splice(0);
      const removed = things.filter(({ kind, thing }) => tryRemove(game, kind, thing));
      return `Removed ${removed.length} console objects`;
    },
  };
}

function create(
  game: ConsoleGame,
  kind: Kind,
  id: string,
  at: Point,
  participant: ConsoleParticipant,
): unknown {
  const team = participant.character?.team;
  if (kind === 'npc') return game.npc.spawn({ role: id, at, team });
  if (kind === 'vehicle') return game.vehicles.create(id, { at, team });
  return game.sandbox.create(`${kind}:${id}`, at, { participant });
}

/** Returns false if the entity is already gone. */
function tryRemove({ actors, vehicles, sandbox }: ConsoleGame, kind: Kind, thing: unknown): boolean {
  try {
    if (kind === 'npc') actors.remove(thing as object);
    else if (kind === 'vehicle') vehicles.remove(thing as object);
    else sandbox.remove(kind, thing);
    return true;
  } catch {
    return false;
  }
}
