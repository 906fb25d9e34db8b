import { MATCH } from '#content/stock/match.ts';
import type { World } from '#game/world/world.ts';
import type { GameWindow } from '../gameWindow.ts';
import { resetRound } from './rounds.ts';

/** The modes that can run on the loaded map: the preferred ones, then the default, then all others. */
export const backgroundModes = (
  { modes, map, guard }: Pick<World, 'modes' | 'map' | 'guard'>,
  preferred: readonly (string | undefined)[],
): string[] =>
  [...new Set([...preferred, MATCH.mode, ...Object.keys(modes)])].filter((id): id is string => {
    const Mode = id !== undefined && Object.hasOwn(modes, id) && modes[id];
    return (
      !!Mode && guard.run(`The map check of the mode ${id}`, () => Mode.missingOn(map).length === 0, false)
    );
  });

/**
 * Sets up the round that waits behind the main menu. A mode that fails gives way to the next one: it may be the mode
 * that the player last chose, and must not keep the game from starting.
 */
export function startBackgroundRound(game: GameWindow, [mode, ...others]: readonly string[]): void {
  game.chosenMode = mode;
  try {
    resetRound(game, { mode });
  } catch (failure) {
    if (others.length === 0) throw failure;
    game.world.guard.report(`The background round of the mode ${mode}`, failure);
    startBackgroundRound(game, others);
  }
}
