import { textOf } from '#core/plainData.ts';
import type { SessionEvents } from '#game/world/rounds/session.ts';
import type { GameWindow } from '../gameWindow.ts';
import { watchActor } from '../session/watchActor.ts';
import { syncUi } from './inputMode.ts';
import { spawnMenuOf } from './spawnMenuOf.ts';

/** Handles a mode's request to open or close a screen, or to reset the interface. */
export function onScreenRequest(game: GameWindow, request: SessionEvents['screen']): void {
  const { world, heldScreenRequests } = game;
  const { participant, screen, args } = request;
  if (participant !== world.viewer) return;
  if (heldScreenRequests) {
    heldScreenRequests.push(request);
    return;
  }
  // A new character closes the screens of the last one, and must not close this one too.
  watchActor(game);
  game.hud.panel.create();
  const spawnMenu = spawnMenuOf(game);
  if (screen === 'engine.reset') {
    game.screens.transition('content-change');
    game.input.reset();
    game.inventory.hide();
    world.view.reset();
  } else if (screen === 'inventory') {
    if (args.action === 'close') game.inventory.hide();
    else {
      spawnMenu?.hide();
      game.inventory.show(args);
    }
  } else if (screen === 'spawnMenu' && spawnMenu) {
    if (args.action === 'close') spawnMenu.hide();
    else {
      spawnMenu.search = '';
      spawnMenu.show(textOf(args.category));
      game.inventory.hide();
    }
  } else if (!game.hud.panel.request(screen, args)) {
    game.developerConsole.write(
      `The mode asked for screen "${screen}", which this HUD doesn't provide`,
      true,
    );
  }
  syncUi(game);
}
