import type { Vector3Like } from '#core/vector.ts';
import type { ConsoleGame, ConsoleParticipant } from '../consoleGame.ts';
import { type EngineContext, gameOf, livingCaller } from './engineContext.ts';

type Kind = 'npc' | 'vehicle' | 'prop' | 'item';

/** The entities that one participant has spawned in one round. */
interface SpawnRecord {
  readonly round: number;
  readonly spawns: { readonly kind: Kind; readonly entity: unknown }[];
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
  const spawnsOf = (participant: ConsoleParticipant, round: number): SpawnRecord['spawns'] => {
    let record = spawnsByParticipant.get(participant);
    if (record?.round !== round) {
      record = { round, spawns: [] };
      spawnsByParticipant.set(participant, record);
    }
    return record.spawns;
  };
  return {
    spawn(context, { kind, id }) {
      const { participant, character } = livingCaller(context);
      const game = gameOf(context);
      const spawns = spawnsOf(participant, context.round);
      if (spawns.length >= MAX_SPAWNS) throw new Error(`${MAX_SPAWNS} console spawns reached; use cleanup`);
      const { position } = game.actors.inspect(character);
      const look = game.actors.direction(character);
      const at: Vector3Like = {
        x: position.x + look.x * SPAWN_DISTANCE,
        y: position.y,
        z: position.z + look.z * SPAWN_DISTANCE,
      };
      spawns.push({ kind, entity: create(game, kind, id, at, participant) });
      return `Spawned ${kind} ${id}`;
    },
    cleanup(context) {
      const { participant, round } = context;
      if (!participant) throw new Error('Only a participant has console spawns');
      const game = gameOf(context);
      const spawns = spawnsOf(participant, round).splice(0);
      const removed = spawns.filter(({ kind, entity }) => tryRemove(game, kind, entity));
      return `Removed ${removed.length} console objects`;
    },
  };
}

function create(
  game: ConsoleGame,
  kind: Kind,
  id: string,
  at: Vector3Like,
  participant: ConsoleParticipant,
): unknown {
  const team = participant.character?.team;
  if (kind === 'npc') return game.npc.spawn({ role: id, at, team });
  if (kind === 'vehicle') return game.vehicles.create(id, { at, team });
  return game.sandbox.create(`${kind}:${id}`, at, { participant });
}

/** Returns false if the entity is already gone. */
function tryRemove({ actors, vehicles, sandbox }: ConsoleGame, kind: Kind, entity: unknown): boolean {
  try {
    if (kind === 'npc') actors.remove(entity as object);
    else if (kind === 'vehicle') vehicles.remove(entity as object);
    else sandbox.remove(kind, entity);
    return true;
  } catch {
    return false;
  }
}
