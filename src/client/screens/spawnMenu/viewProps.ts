import type { MenuContent } from './menuContent.ts';
import type { SpawnMenu } from './spawnMenu.ts';

export interface ViewProps {
  readonly menu: SpawnMenu;
  readonly content: MenuContent;
}
