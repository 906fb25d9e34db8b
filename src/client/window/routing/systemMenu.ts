import type { BackResult, ScreenHandle } from '../../screens/manager/screenEntry.ts';
import type { GameWindow } from '../gameWindow.ts';
import { SCREENS } from './engineScreens.ts';
import { syncUi } from './inputMode.ts';

/** Opens the pause menu. */
export function openSystemMenu(game: GameWindow): ScreenHandle | undefined {
  if (game.systemScreen) return game.systemScreen;
  game.pauseOpenedAt = performance.now();
  const onClose = (): void => {
    game.systemScreen = undefined;
  };
  // The batch delays the change listener until the handle is stored.
  game.screens.batch(() => {
    // A modal dialog would make the pause menu inert.
    game.hud.panel.closeDialogs();
    game.communication.close();
    game.systemScreen = game.screens.open(SCREENS.system, { owner: 'engine', onClose });
  });
  return game.systemScreen;
}

export function closeSystemMenu(game: GameWindow, reason = 'resume'): void {
  game.systemScreen?.close(reason);
}

/** Back or Escape: closes the top screen, or opens the pause menu if none can be closed. */
export function goBack(game: GameWindow): BackResult {
  game.screens.sync();
  const result = game.screens.back();
  if (!result.handled) openSystemMenu(game);
  syncUi(game);
  return result;
}
