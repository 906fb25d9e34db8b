import type { ConsoleGame, ConsoleParticipant, Point } from '../consoleGame.ts';
import { type EngineContext, gameOf, livingCaller } from './engineContext.ts';

type Kind = 'npc' | 'vehicle' | 'prop' | 'item';

/** What one participant has made in one round. */
interface Made {
  readonly round: number;
  readonly things: { readonly kind: Kind; readonly thing: unknown }[];
}

const MOST = 128;
/** Metres. */
const AHEAD = 6;

/** The commands that make things for testing, and take them away again. */
export function spawnCommands(): {
  spawn(context: EngineContext, what: { kind: Kind; id: string }): string;
  cleanup(context: EngineContext): string;
} {
  const madeBy = new WeakMap<ConsoleParticipant, Made>();
  const thingsOf = (participant: ConsoleParticipant, round: number): Made['things'] => {
    let made = madeBy.get(participant);
    if (made?.round !== round) {
      made = { round, things: [] };
      madeBy.set(participant, made);
    }
    return made.things;
  };
  return {
    spawn(context, { kind, id }) {
      const { participant, character } = livingCaller(context);
      const game = gameOf(context);
      const things = thingsOf(participant, context.round);
      if (things.length >= MOST) throw new Error(`${MOST} console spawns reached; use cleanup`);
      const { position } = game.actors.inspect(character);
      const look = game.actors.direction(character);
      const at: Point = { x: position.x + look.x * AHEAD, y: position.y, z: position.z + look.z * AHEAD };
      things.push({ kind, thing: create(game, kind, id, at, participant) });
      return `Spawned ${kind} ${id}`;
    },
    cleanup(context) {
      const { participant, round } = context;
      if (!participant) throw new Error('Nobody has made anything here');
      const game = gameOf(context);
      const things = thingsOf(participant, round).splice(0);
      const removed = things.filter(({ kind, thing }) => isRemoved(game, kind, thing));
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

/** What is gone already can't be removed. */
function isRemoved({ actors, vehicles, sandbox }: ConsoleGame, kind: Kind, thing: unknown): boolean {
  try {
    if (kind === 'npc') actors.remove(thing as object);
    else if (kind === 'vehicle') vehicles.remove(thing as object);
    else sandbox.remove(kind, thing);
    return true;
  } catch {
    return false;
  }
}
