// Between the game and the card in front of it: who has the mouse, and whether the world's time passes.
import { actionsForKey } from '#client/bindings/boundActions.ts';
import { interfaceProfile } from '#simulation/playerInput/inputProfiles.ts';
import { continueAfterDeath } from './continueAfterDeath.ts';
import type { GameWindow } from './gameWindow.ts';
import { startRound } from './round.ts';

export interface Playing {
  /** Begins, or goes on; after the end of a round, with the next one. Browsers give the mouse only within a click. */
  play(): void;
  pause(): void;
  /** Shows the card, whatever becomes of the world. */
  leave(): void;
  /** Asks for the mouse once more, if the browser wanted a click for that. */
  enterGame(): void;
  /** The browser wants a click before it gives the mouse; the world waits for it. */
  awaitingEntry(): boolean;
}

export function createPlaying({ world, input }: GameWindow, showCard: (isShown: boolean) => void): Playing {
  const awaitingEntry = (): boolean =>
    world.state === 'play' && input.entryNeeded && !input.ui && !input.touchActive;
  const leave = (): void => {
    input.reset();
    input.ui = true;
    input.exitLock();
    showCard(true);
  };
  return {
    play() {
      if (world.state === 'over') startRound(world);
      world.state = 'play';
      showCard(false);
      input.reset();
      input.ui = false;
      input.requestLock();
    },
    pause() {
      if (world.state !== 'play') return;
      world.state = 'paused';
      leave();
    },
    leave,
    enterGame() {
      if (awaitingEntry()) input.requestLock();
    },
    awaitingEntry,
  };
}

/** How long the name of a new view is shown, in ms. */
const VIEW_SHOWN = 1200;

/** Lets the devices drive the game. */
export function connectDevices(
  { world, input, stage }: GameWindow,
  { pause, enterGame }: Playing,
  banner: (text: string, milliseconds?: number) => void,
): void {
  const uses = new Map([
    ['pause', pause],
    [
      'view',
      () => {
        if (world.view.cycle()) banner(world.view.rig.label, VIEW_SHOWN);
      },
    ],
  ]);
  input.ui = true;
  input.worldPlaying = () => world.state === 'play';
  input.onFocusLost = pause;
  input.onDevicePress = (code) => {
    if (world.state !== 'play') return false;
    if (code === 'MouseLeft' && continueAfterDeath(world)) return true;
    const actions = actionsForKey(interfaceProfile(world), code, world.preferences);
    const use = uses.get(actions.find((id) => uses.has(id)) ?? '');
    use?.();
    return use !== undefined;
  };
  const canvas = stage.renderer.domElement;
  input.init(canvas, { onLockLost: pause, onLockRefused: () => input.reset() });
  canvas.addEventListener('mousedown', enterGame);
}
