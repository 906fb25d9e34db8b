import { GameMode } from '#game/modes/gameMode.ts';
import type { EndScreen } from '#game/modes/modeDefinition.ts';
import type { World } from '#game/world/world.ts';
import type { GameWindow } from '../gameWindow.ts';
import { pageElement } from '../pageElement.ts';
import { applyInput } from '../routing/inputMode.ts';

/** Shows the end-of-round card. */
export function showRoundEnd(game: GameWindow, { title, text } = endScreenOf(game.world)): void {
  game.screens.transition('round-end');
  applyInput(game, true);
  pageElement('endTitle').textContent = title;
  pageElement('endText').textContent = text;
  pageElement('end').hidden = false;
}

/** The mode's end screen for the viewer, or the default one if the mode has none or fails. */
function endScreenOf({ mode, result, winner, viewer, guard }: World): EndScreen {
  const ask = (): EndScreen | undefined =>
    mode instanceof GameMode
      ? mode.endScreen((viewer && mode.resultFor(viewer)) ?? result, winner, viewer)
      : undefined;
  return (
    guard.run('The mode hook endScreen', ask, undefined) ??
    GameMode.prototype.endScreen(result, winner, viewer)
  );
}
