import type { SessionEvents } from '#game/world/rounds/session.ts';
import type { GameWindow } from '../gameWindow.ts';
import { syncUi } from './inputMode.ts';

/** Handles a mode's request to open or close a screen, or to reset the interface. */
export function onScreenRequest(game: GameWindow, { participant, screen }: SessionEvents['screen']): void {
  const { world } = game;
  if (participant !== world.viewer) return;
  if (screen === 'engine.reset') {
    game.screens.transition('content-change');
    game.input.reset();
    world.view.reset();
  } else {
    game.developerConsole.write(
      `The mode asked for screen "${screen}", which this HUD doesn't provide`,
      true,
    );
  }
  // A mode that is being set up can't report its status yet; the first frame syncs instead.
  if (!world.settingUp) syncUi(game);
}
