// Moves the window between the main menu and a round.
import { locatedReason } from '#core/packageLocation.ts';
import { MODES } from '#game/modes/modeCatalogue.ts';
import type { ModeOptions } from '#game/modes/modeDefinition.ts';
import type { RoundOptions } from '#game/world/rounds/runningMode.ts';
import type { SessionEvents } from '#game/world/rounds/session.ts';
import { savedPlayerPreferences } from '../../settings/playerPreferences.ts';
import { presentWaiting, syncPanel } from '../frame/syncView.ts';
import type { GameWindow } from '../gameWindow.ts';
import { pageElement } from '../pageElement.ts';
import { dismissModeUi } from '../routing/engineScreens.ts';
import { applyInput, syncUi } from '../routing/inputMode.ts';
import { onScreenRequest } from '../routing/screenRequests.ts';
import { closeSystemMenu } from '../routing/systemMenu.ts';
import { communicationOptions } from '../services/chat.ts';

/** The owner of the pause that the console's `pause` command claims. */
export const CONSOLE_PAUSE = 'console';

/** Begins or resumes play. The world stays paused while another owner claims a pause. */
export function play(game: GameWindow): void {
  const { screens, world } = game;
  game.mainMenu.close();
  // A server's round stays over until the server starts the next.
  const staysOver = world.remote !== undefined && world.state === 'over';
  pageElement('end').hidden = !staysOver;
  screens.batch(() => {
    closeSystemMenu(game);
    if (!staysOver) world.state = screens.pauseRequested() && !world.remote ? 'paused' : 'play';
  });
  if (world.state !== 'paused') void game.sound.unlock();
  // The pause menu may open before the first frame, and the mouse stays free for a dialog of the panel.
  syncPanel(game);
  syncUi(game);
}

/** Replaces the world's round with a local one. Returns the screens to open, which would lie over the main menu. */
export function resetRound(game: GameWindow, options: RoundOptions): SessionEvents['screen'][] {
  const { world } = game;
  game.lastStatus = {};
  const requests: SessionEvents['screen'][] = [];
  game.heldScreenRequests = requests;
  try {
    world.reset(options);
  } finally {
    game.heldScreenRequests = undefined;
  }
  resetRoundViews(game);
  return requests;
}

/** Resets what the window keeps for each round, local or not. */
export function resetRoundViews(game: GameWindow): void {
  const { world } = game;
  game.lastStatus = {};
  game.death.reset();
  game.channelSelection.textDefault = communicationOptions(game).textDefault;
  game.watchedActor = world.player;
  game.watchedAlive = world.player?.alive ?? false;
  world.view.reset();
  game.hud.setMode(world.mode);
}

/** Starts a fresh round: as a new session, or as a restart within the running one. */
export function start(game: GameWindow, options: RoundOptions, session = true): void {
  const { world, screens } = game;
  game.consoleTimeScale = 1;
  const Mode = MODES[options.mode ?? ''];
  if (!Mode) throw new Error('Unknown game mode');
  const missing = Mode.missingOn(world.map);
  if (missing.length > 0) throw new Error(`${Mode.label} needs ${missing.join(', ')}`);

  if (world.remote) leaveServer(game, { quiet: true });
  game.input.reset();
  screens.batch(() => {
    screens.transition(session ? 'session-start' : 'round-start');
    game.sound.reset();
    game.banner.hide();
    if (session) {
      // What the last mode says as it ends goes with its session, but the new one may greet the players.
      world.guard.run('The end of the session', () => world.clearRound(), undefined);
      game.chat.clear();
      game.channelSelection.reset();
    }
    try {
      for (const request of resetRound(game, options)) onScreenRequest(game, request);
    } catch (failure) {
      abandonSession(game);
      throw failure;
    }
    game.mainMenu.sessionStarted = true;
    presentWaiting(game);
    play(game);
  });
}

/** A round that fails to start leaves the world without a mode, so there is nothing to resume. */
function abandonSession(game: GameWindow): void {
  game.mainMenu.sessionStarted = false;
  backToMenu(game);
  game.world.guard.run('The background round', () => resetRound(game, { mode: game.chosenMode }), undefined);
}

/** Returns to the background round. `quiet` is for a caller that starts another session at once. */
export function leaveServer(game: GameWindow, { reason = '', quiet = false } = {}): void {
  const { screens, world } = game;
  game.voice.disconnect();
  game.holdTransmission = false;
  screens.batch(() => {
    screens.transition('session-end');
    game.chat.clear();
    game.channelSelection.reset();
    world.remote?.leave();
    world.state = 'menu';
    world.guard.run('The background round', () => resetRound(game, { mode: game.chosenMode }), undefined);
  });
  if (quiet) return;
  backToMenu(game);
  game.mainMenu.show('join');
  if (reason) game.mainMenu.error(`Disconnected: ${reason}`);
}

/** Starts the running mode's round anew, with the same options and the player's latest choices. */
export function restart(game: GameWindow): void {
  const { mode, modeId } = game.world;
  const options: ModeOptions = { ...mode?.options, mode: modeId };
  const playerPreferences = { ...options.playerPreferences, ...savedPlayerPreferences(modeId) };
  start(game, { ...options, playerPreferences }, false);
}

/** Leaves the end-of-round card of a local round, for the main menu or for another round. */
export function dismissRoundEnd(game: GameWindow, { again = false } = {}): void {
  if (game.world.remote || performance.now() < game.roundEndDismissibleAt) return;
  try {
    if (again) restart(game);
    else backToMenu(game);
  } catch (failure) {
    game.mainMenu.error(`Could not start: ${locatedReason(failure)}`);
  }
}

/** Opens the main menu. A local round stays where it is, and can be resumed; a server is left. */
export function backToMenu(game: GameWindow): void {
  const { screens, world } = game;
  if (world.remote) {
    leaveServer(game);
    // The player's other packages come back, on the same page of the menu.
    if (game.serverPackages) location.search = 'join=1';
    return;
  }
  // One batch: closing the pause menu alone would resume play.
  screens.batch(() => {
    screens.transition('session-end');
    screens.releasePause(CONSOLE_PAUSE);
    world.state = 'menu';
  });
  dismissModeUi(game);
  applyInput(game, true);
  game.sound.pause();
  // No frame updates these behind the menu.
  game.death.reset();
  game.chat.update();
  game.banner.hide();
  pageElement('end').hidden = true;
  game.mainMenu.open();
}
