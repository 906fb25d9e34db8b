import { h } from 'preact';
import { InventoryScreen } from '../../screens/inventory/inventoryScreen.ts';
import { localTransport, remoteTransport } from '../../screens/inventory/inventoryTransport.ts';
import { InventoryView } from '../../screens/inventory/view/inventoryView.tsx';
import { mountView } from '../../ui/store.ts';
import type { GameWindow } from '../gameWindow.ts';
import { addViewHost } from '../pageElement.ts';
import { syncUi } from '../routing/inputMode.ts';

export function createInventoryScreen(game: GameWindow): InventoryScreen {
  const screen = new InventoryScreen(game.world, {
    transport: (world) => (game.world.remote ? remoteTransport(game.world.remote) : localTransport(world)),
    onOpen: () => syncUi(game),
    onClose: () => syncUi(game),
    now: () => performance.now(),
  });
  mountView(screen, addViewHost(), () => h(InventoryView, { screen }));
  return screen;
}
