// Whether input belongs to the world or to the interface, and whether local play is paused.
import { sameData } from '#core/plainData.ts';
import type { Status } from '#game/world/rounds/playerRequests.ts';
import type { GameWindow } from '../gameWindow.ts';
import { SCREENS } from './engineScreens.ts';

/** Syncs the adopted screens with a new status, and returns whether an open screen captures the cursor. */
export function cursorScreen(game: GameWindow, status: Status = game.lastStatus): boolean {
  game.lastStatus = status;
  game.screens.sync();
  return game.screens.effective().cursor;
}

/** Gives input to the interface unless the world is playing and no screen captures the cursor. */
export function syncUi(game: GameWindow, status: Status = game.world.status()): void {
  applyInput(game, game.world.state !== 'play' || cursorScreen(game, status));
}

/**
 * Keys that are held across a change of input mode don't act after it. The mouse stays captured while there is nothing to
 * click: browsers announce a new capture with a bar that covers the top of the HUD for seconds.
 */
export function applyInput(game: GameWindow, ui: boolean): void {
  const { input, world } = game;
  const isChange = ui !== input.ui;
  if (isChange) {
    input.reset();
    input.ui = ui;
  }
  if (ui) {
    if ((isChange || input.wantsLock) && !hasNothingToClick(game)) input.exitLock();
  } else if (isChange && world.state === 'play') input.requestLock();
}

/** Whether input belongs to the interface, but only to the death screen or to the card between a server's rounds. */
export function hasNothingToClick({ screens, world }: GameWindow): boolean {
  if (world.state === 'play') return screens.top()?.id === SCREENS.death;
  if (world.state !== 'over' || !world.remote) return false;
  screens.sync();
  return !screens.effective().cursor;
}

/** The screen manager's change listener. */
export function applyScreens(game: GameWindow): void {
  if (!game.screensReady) return;
  const { screens, input, world } = game;
  const capture = screens.effective();
  if (!sameData(capture, input.screenCapture)) input.reset();
  input.screenCapture = capture;
  document.body.classList.toggle('actions-captured', capture.actions || capture.keyboard);
  game.pauseMenu.setOpen(game.systemScreen?.open ?? false);
  if (!world.remote && (world.state === 'play' || world.state === 'paused')) {
    const state = screens.pauseRequested() ? 'paused' : 'play';
    if (state === 'paused') game.sound.pause();
    else if (world.state === 'paused') void game.sound.unlock();
    world.state = state;
  }
  applyInput(game, world.state !== 'play' || capture.cursor);
}

/** The browser wants a click before it grants pointer lock; local play waits for it. */
export const awaitingEntry = ({ input, world }: GameWindow): boolean =>
  input.entryNeeded && world.state === 'play' && !input.ui && !input.touchActive;
