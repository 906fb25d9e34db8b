import { isRadio } from '#session/voice/radio.ts';
import { interfaceProfile } from '#simulation/playerInput/inputProfiles.ts';
import { itemInterfaceAction } from '../../controls/itemInterfaceAction.ts';
import type { GameWindow } from '../gameWindow.ts';
import { cycleRadio } from '../services/voice.ts';
import { dismissRoundEnd } from '../session/rounds.ts';
import { isDeathScreenOnTop } from './deathScreen.ts';
import { isContinuePending } from './engineScreens.ts';
import { syncUi } from './inputMode.ts';
import { spawnMenuOf } from './spawnMenuOf.ts';
import { goBack } from './systemMenu.ts';

const MAP_NOTICE_MS = 2000;
const VIEW_NOTICE_MS = 1200;

export function toggleConsole(game: GameWindow): void {
  game.communication.close();
  if (!game.developerConsole.open) game.hud.panel.closeDialogs();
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
    // Between the rounds of a server, the pause menu is the only way to leave.
    if (world.state === 'menu' || (world.state === 'over' && !world.remote)) return false;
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
  if (game.developerConsole.open || game.communication.open || game.hud.panel.hasDialog) return true;
  // Tab, Enter and Space operate the buttons of these two; their screens keep them from the game.
  if (game.chat.open) return false;
  if (game.inventory.splitting) return false;
  if (world.state === 'over' && isInterface && action === 'returnMenu' && !world.remote) {
    dismissRoundEnd(game);
    return true;
  }
  // A server's world plays on behind the pause menu.
  if (game.systemScreen) return false;
  // People on a server talk about a round once it is over, and compare their scores.
  if (world.state === 'over' && isInterface && world.remote && (action === 'chat' || action === 'scoreboard'))
    return routeInterfaceAction(game, action);
  if (world.state !== 'play') return false;
  if (isInterface && (action === 'channelPrevious' || action === 'channelNext')) {
    return cycleRadio(game, action === 'channelNext' ? 1 : -1);
  }
  if (isInterface ? action === 'voice' : action === 'fire' && holdsRadio(game)) {
    // Within the key press, where the browser lets audio start.
    if (!game.input.ui) void game.voice.prepare();
    return false;
  }
  if (offerToPanel(game, action)) return true;
  return isInterface && routeInterfaceAction(game, action);
}

const holdsRadio = ({ world: { player } }: GameWindow): boolean =>
  !!player && isRadio(player.item) && !player.seated;

/** The interface profile's actions during play. */
function routeInterfaceAction(game: GameWindow, action: string): boolean {
  const { world, input, banner } = game;
  switch (action) {
    case 'moreControls':
      game.touch.moreOpen = !game.touch.moreOpen;
      return true;
    case 'rotateItem':
      if (!game.inventory.open) return routeItemAction(game, action);
      game.inventory.rotateDrag();
      return true;
    case 'chat':
      // Enter presses the focused button.
      if (document.activeElement?.matches(':is(#inventory, #spawn-menu):not([hidden]) button')) return false;
      game.chat.show();
      return true;
    case 'help':
    case 'scoreboard':
      game.communication.show(action);
      return true;
    case 'map':
      banner.show('This mode does not provide a map screen.', MAP_NOTICE_MS);
      return true;
    case 'view':
      if (input.ui) return false;
      if (world.view.cycle()) banner.show(world.view.rig.label, VIEW_NOTICE_MS);
      return true;
    default:
      return routeItemAction(game, action);
  }
}

/** The actions that depend on the held item. */
function routeItemAction(game: GameWindow, action: string): boolean {
  const { player } = game.world;
  if (!player?.alive || player.inVehicle) return false;
  const redirected = itemInterfaceAction(player.item, action);
  if (redirected === 'radioMenu') {
    game.communication.show('radio');
    return true;
  }
  const spawnMenu = spawnMenuOf(game);
  if (redirected === 'spawnMenu' && spawnMenu) {
    // In this order, so that the mouse isn't captured between the two screens.
    spawnMenu.toggle();
    game.inventory.hide();
    syncUi(game);
    return true;
  }
  if (redirected !== action && offerToPanel(game, redirected)) return true;
  const { def } = player.item;
  if (action === 'toolMode' && !game.input.ui && def.kind === 'tool' && def.tool === 'creator') {
    const { creatorModes: modes, creatorMode } = game.world.status();
    if (Array.isArray(modes) && modes.length > 0) {
      game.hud.onAction(modes[(modes.indexOf(creatorMode) + 1) % modes.length]);
    }
    return true;
  }
  if (action !== 'menu' && action !== 'inventory') return false;
  spawnMenu?.hide();
  game.inventory.toggle();
  return true;
}

/** Returns whether the mode's HUD panel used the action. */
function offerToPanel(game: GameWindow, action: string): boolean {
  const isUsed = game.hud.onAction(action);
  if (isUsed) syncUi(game);
  return isUsed;
}
