import { applyGraphics } from '../rendering/applyGraphics.ts';
import { type ClientPreferences, clientValues, PREFERENCES_KEY } from '../settings/clientPreferences.ts';
import { readSaved, save } from '../settings/storage.ts';
import { applyTheme } from '../settings/theme.ts';
import type { GameWindow } from './gameWindow.ts';

export const savedPreferences = (): ClientPreferences => clientValues(readSaved(PREFERENCES_KEY, {}));

/** Lets the running game follow the player's choices. */
export function applyPreferences(
  { stage, world, input }: GameWindow,
  choices: Partial<ClientPreferences>,
): void {
  const preferences = clientValues(choices);
  world.preferences = preferences;
  input.sensitivity = preferences.sensitivity;
  applyTheme(preferences.theme);
  applyGraphics(stage, preferences, world.map.chunks);
}

/** The choices of whoever plays, for panels that change them. */
export interface Choices {
  get(): ClientPreferences;
  /** Applies the changes at once, and keeps them. */
  change(changes: Partial<ClientPreferences>): void;
}

export const choicesOf = (game: GameWindow): Choices => ({
  get: () => game.world.preferences,
  change(changes) {
    const { graphicsPreset } = game.world.preferences;
    applyPreferences(game, { ...game.world.preferences, ...changes });
    const { world, stage } = game;
    if (world.preferences.graphicsPreset !== graphicsPreset) {
      // Another quality has programs of its own, and other people that cast shadows.
      world.shadowT = 0;
      world.present();
      stage.render();
      void stage.compile();
    }
    save(PREFERENCES_KEY, game.world.preferences);
  },
});
