import type { BackResult, ScreenHandle } from '../../screens/manager/screenEntry.ts';
import type { GameWindow } from '../gameWindow.ts';
import { SCREENS } from './engineScreens.ts';
import { syncUi } from './inputMode.ts';
import { spawnMenuOf } from './spawnMenuOf.ts';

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

/** Back or Escape: closes the foremost screen, or opens the pause menu if none can be closed. */
export function goBack(game: GameWindow): BackResult {
  game.screens.sync();
  const result = closeCoveringScreen(game) ? { handled: true } : game.screens.back();
  if (!result.handled) openSystemMenu(game);
  syncUi(game);
  return result;
}

/** Closes the foremost of the screens that also cover what opens later. Returns whether one was open. */
function closeCoveringScreen(game: GameWindow): boolean {
  const { chat, communication, developerConsole, hud, inventory } = game;
  const spawnMenu = spawnMenuOf(game);
  // A mode's dialog is in front of them all.
  if (hud.panel.hasDialog) return false;
  if (developerConsole.open) developerConsole.hide();
  else if (game.systemScreen) closeSystemMenu(game, 'back');
  else if (communication.open) communication.close();
  else if (inventory.splitting) inventory.finishSplit();
  else if (chat.open) chat.hide();
  else if (inventory.open) inventory.hide();
  else if (spawnMenu?.open) {
    spawnMenu.close();
    // It stays open to say that a rope can't have that length.
    spawnMenu.hide();
  } else return false;
  return true;
}
