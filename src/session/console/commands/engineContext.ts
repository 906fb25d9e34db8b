import type { HandlerContext } from '../consoleContext.ts';
import type { ConsoleActor, ConsoleGame, ConsoleParticipant } from '../consoleGame.ts';
import type { ConsoleHost } from '../consoleHost.ts';

/** What the handlers of the engine's own commands receive. */
export interface EngineContext extends HandlerContext {
  readonly host: ConsoleHost;
}

/** The services of the running mode. */
export function gameOf({ game }: HandlerContext): ConsoleGame {
  if (!game) throw new Error('No round is running');
  return game;
}

/** Who runs the command, in a living body. */
export function livingCaller({ participant }: HandlerContext): {
  readonly participant: ConsoleParticipant;
  readonly character: ConsoleActor;
} {
  const character = participant?.character;
  if (!participant || !character?.alive) throw new Error('You need a living character');
  return { participant, character };
}
