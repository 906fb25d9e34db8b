// Turns keys, mouse buttons and wheel notches into named actions for the interface.
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import { interfaceProfile, profileFor } from '#simulation/playerInput/inputProfiles.ts';
import { actionsForKey } from '../../bindings/boundActions.ts';
import { isTextTarget } from '../../input/editableTarget.ts';
import { followWindow, windowFullscreen } from '../../input/fullscreen.ts';
import type { GameWindow } from '../gameWindow.ts';
import { pageElement } from '../pageElement.ts';
import { cycleRadio } from '../services/voice.ts';
import { isDeathScreenOnTop } from './deathScreen.ts';
import { awaitingEntry, hasNothingToClick, syncUi } from './inputMode.ts';
import { routeAction, toggleConsole } from './routeAction.ts';
import { spawnMenuOf } from './spawnMenuOf.ts';
import { closeSystemMenu, openSystemMenu } from './systemMenu.ts';

/** If F11 frees the mouse, then at most this long before or after it ends the window's full screen. */
const F11_HANDLING_MS = 250;

export function connectDevices(game: GameWindow): void {
  const { input, world, stage } = game;
  input.ui = true;
  input.worldPlaying = () => world.state === 'play';
  input.onUiKey = (event) => onUiKey(game, event);
  input.onDevicePress = (code) => onDevicePress(game, code);
  input.onFocusLost = () => {
    if (world.state === 'play' && !world.remote) openSystemMenu(game);
  };
  const canvas = stage.renderer.domElement;
  const followFullscreen = (): void => followWindow(input);
  windowFullscreen().addEventListener('change', ({ matches }) => {
    followFullscreen();
    if (matches || !input.followsWindow) return;
    // Before full screen had ended, this looked like Escape.
    const hasJustPaused = performance.now() - game.pauseOpenedAt < F11_HANDLING_MS;
    if (hasJustPaused && input.escapeEndedLock) closeSystemMenu(game);
    // From then on, only Escape frees the mouse.
    setTimeout(() => {
      if (windowFullscreen().matches) return;
      input.followsWindow = false;
      // F11 leaves the page's own full screen as it is, which then wouldn't follow the window again.
      if (document.fullscreenElement) void document.exitFullscreen();
    }, F11_HANDLING_MS);
  });
  input.init(canvas, {
    onLockLost() {
      const isPlaying = world.state === 'play' && !input.ui;
      if ((isPlaying || hasNothingToClick(game)) && !input.touchActive) openSystemMenu(game);
    },
    onLockRefused: () => input.reset(),
    onLockAcquired: followFullscreen,
    onEscape: () => spawnMenuOf(game)?.cancelMove(),
  });
  canvas.addEventListener('mousedown', (event) => {
    enterGame(game);
    // Whoever clicks beside the chat types on.
    if (game.chat.open) event.preventDefault();
    // The clicks of a captured mouse don't reach the death screen.
    if (event.button === 0 && isDeathScreenOnTop(game)) void game.death.continue();
  });
  pageElement('entryPrompt').addEventListener('click', () => enterGame(game));
  // F5.
  window.addEventListener('beforereload', (event) => {
    const isInRound = world.remote || world.state === 'play' || world.state === 'paused';
    if (!isInRound || game.systemScreen) return;
    event.preventDefault();
    openSystemMenu(game);
  });
}

/** Runs inside a click, where the browser grants pointer lock. */
function enterGame(game: GameWindow): void {
  if (game.world.state === 'play') void game.sound.unlock();
  if (awaitingEntry(game)) game.input.requestLock();
}

/** Sees every key first, also while a text field has the focus. */
function onUiKey(game: GameWindow, { code, key, shiftKey, target }: KeyboardEvent): boolean {
  const { developerConsole } = game;
  if (!developerConsole.open) {
    const movesFocus = code === 'Tab' && shiftKey;
    // The key may be bound to a letter, which belongs to the search text.
    const isText = key.length === 1 && isTextTarget(target);
    return !movesFocus && !isText && closesSpawnMenu(game, code);
  }
  // The key types ё, 0 or a quote on some keyboards, so it belongs to a field with text. Spanish ones have º there.
  const hasText = target instanceof HTMLInputElement && target.value !== '';
  const isTyped = shiftKey || (hasText && /^(?!º)[\p{L}\d"]$/u.test(key));
  if (!(code === 'Escape' || (code === 'Backquote' && !isTyped))) return false;
  developerConsole.hide();
  return true;
}

function closesSpawnMenu(game: GameWindow, code: string): boolean {
  const { world } = game;
  const menu = spawnMenuOf(game);
  if (!menu?.open || !actionsForKey(interfaceProfile(world), code, world.preferences).includes('menu'))
    return false;
  menu.close();
  syncUi(game);
  return true;
}

/** Whether this press of Escape ended pointer lock, and so opened the pause menu before its own event arrived. */
const hasOpenedPause = ({ systemScreen, pauseOpenedAt, input }: GameWindow): boolean =>
  systemScreen !== undefined && input.escapePressedAt < pauseOpenedAt;

/** Returns whether the interface used the press. Otherwise it reaches the player's controller. */
function onDevicePress(game: GameWindow, code: string): boolean {
  const { world, input } = game;
  if (actionsForKey(interfaceProfile(world), code, world.preferences).includes('console')) {
    toggleConsole(game);
    return true;
  }
  if (game.developerConsole.open) return false;
  // A dialog handles Tab and Enter itself.
  if (game.hud.panel.hasDialog && code !== 'Escape') return false;
  if (game.communication.open && code !== 'Escape') return turnsCommunicationPage(game, code);
  if (code === 'Escape' && hasOpenedPause(game)) return true;
  if (world.state === 'menu') return false;
  const isUsed =
    cyclesRadio(game, code) ||
    activeProfiles(game).some((profile) =>
      actionsForKey(profile, code, world.preferences).some((action) => routeAction(game, profile.id, action)),
    ) ||
    // Escape remains a way out of every screen when "Pause / close" is bound to another key.
    (code === 'Escape' && routeAction(game, interfaceProfile(world).id, 'pause'));
  if (isUsed) input.consume(code);
  return isUsed;
}

/** The key that opened the panel closes it, and the other page's key turns to that page. */
function turnsCommunicationPage({ world, communication }: GameWindow, code: string): boolean {
  const page = actionsForKey(interfaceProfile(world), code, world.preferences).find(
    (action) => action === 'help' || action === 'scoreboard',
  );
  if (page) communication.toggle(page);
  return page !== undefined;
}

/** While a radio channel can be selected, the wheel does that instead of switching items. */
const cyclesRadio = (game: GameWindow, code: string): boolean =>
  (code === 'WheelUp' || code === 'WheelDown') && cycleRadio(game, code === 'WheelUp' ? -1 : 1);

/** The mode's UI profile, the interface profile and the player's profile, in order of precedence. */
function activeProfiles({ world }: GameWindow): InputProfile[] {
  const modeProfile = world.modeClass?.controls?.ui;
  return [
    ...(modeProfile ? [world.packages.controls.get('inputs', modeProfile)] : []),
    interfaceProfile(world),
    ...(world.player ? [profileFor(world.player)] : []),
  ];
}
