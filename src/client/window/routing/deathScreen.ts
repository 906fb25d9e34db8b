import { h } from 'preact';
import { DeathPresentation } from '../../screens/death/deathPresentation.ts';
import { DeathView } from '../../screens/death/deathView.tsx';
import { mountView } from '../../ui/store.ts';
import type { GameWindow } from '../gameWindow.ts';
import { addViewHost } from '../pageElement.ts';
import { isContinuePending, SCREENS } from './engineScreens.ts';
import { cursorScreen } from './inputMode.ts';
import { spawnMenuOf } from './spawnMenuOf.ts';

export const isDeathScreenOnTop = ({ screens }: GameWindow): boolean => screens.top()?.id === SCREENS.death;

export function createDeathPresentation(game: GameWindow): DeathPresentation {
  const { world } = game;
  const death = new DeathPresentation(world, {
    audio: game.sound,
    state: () => game.hud.source.death(),
    sendContinue(id) {
      const { viewer, remote, corpses } = world;
      // The death screen waits for a player who was killed while typing. A click beside the chat ends that.
      if (game.chat.open && !game.deathScreen) {
        game.screens.batch(() => {
          game.chat.hide();
          updateDeathScreen(game);
        });
      }
      if (!viewer || !isDeathScreenOnTop(game)) return { ok: false, reason: 'Close the current menu first' };
      return remote ? remote.continueDeath(id) : corpses.continue(viewer, id);
    },
  });
  // A hidden window has no frames that would end the tone. The next one starts it again.
  document.addEventListener('visibilitychange', () => document.hidden && death.stopSound());
  mountView(death, addViewHost(), () => h(DeathView, { death }));
  return death;
}

/** Whether the player uses a screen that outlasts a death. The death screen waits for it, so that Escape closes it. */
const isBusy = ({ chat, communication, systemScreen }: GameWindow): boolean =>
  chat.open || communication.open || systemScreen !== undefined;

/** Keeps the death screen open while a death waits for the player to continue. */
export function updateDeathScreen(game: GameWindow): void {
  const { state } = game.world;
  const isDue = (state === 'play' || state === 'paused') && isContinuePending(game);
  if (!isDue) closeDeathScreen(game);
  else if (!game.deathScreen && !isBusy(game)) {
    spawnMenuOf(game)?.hide();
    const onClose = (): void => {
      game.deathScreen = undefined;
    };
    game.deathScreen = game.screens.open(SCREENS.death, { owner: SCREENS.death, onClose });
  }
  game.death.update();
}

/** In one batch with the mode's next screen, or the mouse would be captured for a moment between the two. */
function closeDeathScreen(game: GameWindow): void {
  const { deathScreen, screens, world } = game;
  if (!deathScreen) return;
  screens.batch(() => {
    deathScreen.close('continued');
    cursorScreen(game, world.status());
  });
}
