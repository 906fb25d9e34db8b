import { SOUNDS } from '#content/stock/sounds.ts';
import { applyGraphics } from '../rendering/applyGraphics.ts';
import { type ClientPreferences, clientValues } from '../settings/clientPreferences.ts';
import { graphicsValues } from '../settings/graphicsSettings.ts';
import { applyTheme } from '../settings/theme.ts';
import { warmUpShaders } from './frame/warmUpShaders.ts';
import type { GameWindow } from './gameWindow.ts';

/** Applies client preferences to the running game. Saving them is up to the caller. */
export function applyPreferences(game: GameWindow, given: Partial<ClientPreferences>): void {
  const { stage, world, input } = game;
  const before = shaderKey(world.preferences);
  const preferences = clientValues(given);
  world.preferences = preferences;
  input.sensitivity = preferences.sensitivity;
  applyTheme(preferences.theme);
  applyGraphics(stage, preferences, world.map.chunks);
  if (game.sound.master) game.sound.master.gain.value = SOUNDS.master * preferences.volume;
  if (shaderKey(preferences) !== before) warmUpShaders(game);
}

/** The graphics settings that can need other shaders; not the slider, which changes continuously while dragged. */
const shaderKey = (preferences: ClientPreferences): string =>
  JSON.stringify({ ...graphicsValues({ ...preferences }), characterShadowDistance: 0 });
