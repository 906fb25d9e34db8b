import { setHidden } from '#sdk/hud/pageWrites.ts';
import type { GameWindow } from '../gameWindow.ts';
import { pageElement } from '../pageElement.ts';
import { awaitingEntry } from '../routing/inputMode.ts';
import { updateVoice } from '../services/voice.ts';
import { syncView } from './syncView.ts';

/** The longest step that the simulation accepts. */
const MAX_STEP_SECONDS = 0.1;

/** One frame's work. Behind the main menu, the world is neither stepped nor drawn. */
export function step(game: GameWindow, dt: number): void {
  const { world, stage } = game;
  const isWaiting = awaitingEntry(game);
  setHidden(pageElement('entryPrompt'), !isWaiting);
  game.touch.update();
  updateVoice(game);
  if (game.mainMenu.updateWorkshop(dt) || world.state === 'menu') return;
  try {
    const { remote } = world;
    if (remote) {
      // A server may send anything, which must not cost the player the HUD.
      world.guard.run("A server's frame", () => remote.frame(dt), undefined);
      world.present(dt);
    } else if (world.state !== 'paused' && !isWaiting) {
      world.update(Math.min(dt * game.consoleTimeScale, MAX_STEP_SECONDS));
    }
    syncView(game, dt);
  } finally {
    // A failure above must not freeze the picture.
    stage.render();
  }
}

/** Runs after every step, also one that failed. */
export function afterStep(
  { input, performanceOverlay, npcInspector }: GameWindow,
  frameMs: number,
  workMs: number,
): void {
  input.endFrame();
  performanceOverlay.frame(frameMs, workMs);
  npcInspector.frame();
}
