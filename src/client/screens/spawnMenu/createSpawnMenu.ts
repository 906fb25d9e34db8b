import { h } from 'preact';
import { drawThumbnail } from '../../models/previews/thumbnails/thumbnailCache.ts';
import { makeElement } from '../../ui/makeElement.ts';
import { mountView } from '../../ui/store.ts';
import type { MenuWorld } from './menuContent.ts';
import { SpawnMenu } from './spawnMenu.ts';
import { SpawnMenuView } from './spawnMenuView.tsx';

/** Adds a closed spawn menu to the page. */
export function createSpawnMenu(world: MenuWorld): SpawnMenu {
  const menu = new SpawnMenu(world);
  const host = document.body.appendChild(makeElement(document, 'div'));
  menu.owned.add(() => host.remove());
  menu.owned.add(
    mountView(menu, host, () => menu.content && h(SpawnMenuView, { menu, content: menu.content })),
  );
  // Drawing it hidden, once the round is set up, takes that work out of the first opening. So does the first picture,
  // which needs a new graphics context and its shaders.
  const firstDraw = setTimeout(() => {
    if (!menu.content) menu.render();
    const [tile] = menu.content?.groups[0]?.entries ?? [];
    // A tile that fails reports it when it is shown.
    if (tile) drawThumbnail(tile).catch(() => {});
  });
  menu.owned.add(() => clearTimeout(firstDraw));
  const onKeyDown = ({ code }: KeyboardEvent): void => {
    if (code === 'Escape') menu.cancelMove();
  };
  window.addEventListener('keydown', onKeyDown);
  menu.owned.add(() => window.removeEventListener('keydown', onKeyDown));
  return menu;
}
