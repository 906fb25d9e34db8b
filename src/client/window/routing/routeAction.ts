import { interfaceProfile } from '#simulation/playerInput/inputProfiles.ts';
import type { GameWindow } from '../gameWindow.ts';
import { backToMenu } from '../session/rounds.ts';
import { isDeathScreenOnTop } from './deathScreen.ts';
import { isContinuePending } from './engineScreens.ts';
import { goBack } from './systemMenu.ts';

const MAP_NOTICE_MS = 2000;
const VIEW_NOTICE_MS = 1200;

export function toggleConsole(game: GameWindow): void {
  game.developerConsole.toggle();
}

/** Offers a named action of an input profile to the interface. Returns whether it was used. The first match decides. */
export function routeAction(game: GameWindow, profileId: string, action: string): boolean {
  const { world } = game;
  const isInterface = profileId === interfaceProfile(world).id;
  if (isInterface && action === 'console') {
    toggleConsole(game);
    return true;
  }
  if (action === 'pause') {
    if (world.state !== 'play' && world.state !== 'paused') return false;
    goBack(game);
    game.input.reset();
    return true;
  }
  // The pause menu and the end card keep Enter for their buttons.
  if (
    (action === 'confirm' || action === 'fire') &&
    isContinuePending(game) &&
    game.deathScreen &&
    !game.systemScreen
  ) {
    if (isDeathScreenOnTop(game)) void game.death.continue();
    return true;
  }
  if (game.developerConsole.open) return true;
  // Tab, Enter and Space operate the chat panel's buttons; its screen keeps them from the game.
  if (game.chat.open) return false;
  if (world.state === 'over' && isInterface && action === 'returnMenu') {
    backToMenu(game);
    return true;
  }
  if (world.state !== 'play') return false;
  return isInterface && routeInterfaceAction(game, action);
}

/** The interface profile's actions during play. */
function routeInterfaceAction(game: GameWindow, action: string): boolean {
  const { world, input, banner } = game;
  switch (action) {
    case 'chat':
      game.chat.show();
      return true;
    case 'map':
      banner.show('This mode does not provide a map screen.', MAP_NOTICE_MS);
      return true;
    case 'view':
      if (input.ui) return false;
      if (world.view.cycle()) banner.show(world.view.rig.label, VIEW_NOTICE_MS);
      return true;
    default:
      return false;
  }
}
