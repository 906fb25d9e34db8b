import { endScreenFor } from '#game/modes/endScreenFor.ts';
import type { EndScreen } from '#game/modes/modeDefinition.ts';
import type { EndedMessage } from '#session/protocol/messages.ts';
import type { GameWindow } from '../gameWindow.ts';
import { pageElement } from '../pageElement.ts';
import { applyInput } from '../routing/inputMode.ts';

/** The player may still be firing or reloading when the card appears, which must not dismiss it. */
const DISMISS_DELAY_MS = 700;
const COUNTDOWN_INTERVAL_MS = 200;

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

/** Shows the end-of-round card of a server, and counts down to its next round while the card shows. */
export function showServerRoundEnd(game: GameWindow, message: EndedMessage): void {
  const endedAt = performance.now();
  const { remote } = game.world;
  showRoundEnd(game, { title: message.title, text: roundEndText(message, 0) });
  const timer = setInterval(() => {
    if (pageElement('end').hidden || game.world.remote !== remote) clearInterval(timer);
    else pageElement('endText').textContent = roundEndText(message, (performance.now() - endedAt) / 1000);
  }, COUNTDOWN_INTERVAL_MS);
}

export function roundEndText({ text, next }: Pick<EndedMessage, 'text' | 'next'>, elapsed: number): string {
  const left = Math.max(0, Math.ceil(Number(next) - elapsed));
  return [text, Number.isFinite(next) && `Continuing in ${left}s`].filter(Boolean).join(' · ');
}
