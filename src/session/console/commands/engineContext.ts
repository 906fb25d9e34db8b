import type { HandlerContext } from '../consoleContext.ts';
import type { ConsoleActor, ConsoleGame, ConsoleParticipant } from '../consoleGame.ts';
import type { ConsoleHost } from '../consoleHost.ts';

/** Context passed to the built-in commands. */
export interface EngineContext extends HandlerContext {
  readonly host: ConsoleHost;
}

/** The running mode's services. Throws outside a round. */
export function gameOf({ game }: HandlerContext): ConsoleGame {
  if (!game) throw new Error('No round is running');
  return game;
}

/** The caller and their character. Throws unless the character is alive. */
export function livingCaller({ participant }: HandlerContext): {
  readonly participant: ConsoleParticipant;
  readonly character: ConsoleActor;
} {
  const character = participant?.character;
  if (!participant || !character?.alive) throw new Error('You need a living character');
  return { participant, character };
}
