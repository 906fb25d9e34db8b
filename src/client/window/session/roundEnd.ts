import { endScreenFor } from '#game/modes/endScreenFor.ts';
import type { EndScreen } from '#game/modes/modeDefinition.ts';
import type { GameWindow } from '../gameWindow.ts';
import { pageElement } from '../pageElement.ts';
import { applyInput } from '../routing/inputMode.ts';

/** The player may still be firing or reloading when the card appears, which must not dismiss it. */
const DISMISS_DELAY_MS = 700;

/** Shows the end-of-round card. */
export function showRoundEnd(
  game: GameWindow,
  { title, text }: EndScreen = endScreenFor(game.world, game.world.viewer),
): void {
  game.roundEndDismissibleAt = performance.now() + DISMISS_DELAY_MS;
  game.screens.transition('round-end');
  applyInput(game, true);
  pageElement('endTitle').textContent = title;
  pageElement('endText').textContent = text;
  pageElement('againBtn').hidden = game.world.remote !== undefined;
  pageElement('end').hidden = false;
}
