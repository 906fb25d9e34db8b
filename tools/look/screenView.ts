import { type Game, type GameOptions, openGame } from '#testing/browser/openGame.ts';
import type { GameView } from './gameView.ts';

export const WINDOW_SIZES = [
  [900, 600],
  [1920, 1080],
] as const;

/** Brings a screen up in a game that waits behind the main menu. */
type Arrange = (game: Game) => Promise<unknown>;

/** One view for each screen and window size, saved as `look/<screen>-<width>.png`. */
export const screenViews = (
  screens: Readonly<Record<string, Arrange>>,
  options: GameOptions = {},
): GameView[] =>
  Object.entries(screens).flatMap(([screen, arrange]) =>
    WINDOW_SIZES.map((size) => {
      const name = `${screen}-${size[0]}`;
      return {
        name,
        async render() {
          const game = await openGame({ draw: true, ...options, size });
          try {
            await arrange(game);
            await game.screenshot(name);
          } finally {
            await game.close();
          }
        },
      };
    }),
  );
