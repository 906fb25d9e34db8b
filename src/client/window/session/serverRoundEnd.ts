import type { EndedMessage } from '#session/protocol/messages.ts';
import type { GameWindow } from '../gameWindow.ts';
import { pageElement } from '../pageElement.ts';
import { showRoundEnd } from './roundEnd.ts';

const COUNTDOWN_INTERVAL_MS = 200;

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
