import { type Game, type GameOptions, openGame } from '#testing/browser/openGame.ts';
import type { GameView } from './gameView.ts';

export const WINDOW_SIZES = [
  [900, 600],
  [1920, 1080],
] as const;

/** Brings a screen up in a game that waits behind the main menu. */
type Arrange = (game: Game) => Promise<unknown>;

/** A phone in landscape. */
const TOUCH_SIZE = [844, 390] as const;

function screenView(name: string, arrange: Arrange, options: GameOptions): GameView {
  return {
    name,
    async render() {
      const game = await openGame({ draw: true, ...options });
      try {
        await arrange(game);
        await game.screenshot(name);
      } finally {
        await game.close();
      }
    },
  };
}

/** One view for each screen and window size, saved as `look/<screen>-<width>.png`. */
export const screenViews = (
  screens: Readonly<Record<string, Arrange>>,
  options: GameOptions = {},
): GameView[] =>
  Object.entries(screens).flatMap(([screen, arrange]) =>
    WINDOW_SIZES.map((size) => screenView(`${screen}-${size[0]}`, arrange, { ...options, size })),
  );

/** The same views, and for each screen one with touch controls, saved as `look/<screen>-phone.png`. */
export const screenViewsWithTouch = (
  screens: Readonly<Record<string, Arrange>>,
  options: GameOptions = {},
): GameView[] => [
  ...screenViews(screens, options),
  ...Object.entries(screens).map(([screen, arrange]) =>
    screenView(`${screen}-phone`, arrange, { ...options, size: TOUCH_SIZE, touch: true }),
  ),
];
