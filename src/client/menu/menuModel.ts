import type { GameMode } from '#game/modes/gameMode.ts';
import type { World } from '#game/world/world.ts';
import type { MapDefinition } from '#simulation/map/mapDefinition.ts';
import type { ClientPreferences } from '../settings/clientPreferences.ts';

export type MenuPage = 'home' | 'start' | 'settings';

/** What the main menu's pages read and call. */
export interface MenuModel {
  readonly options: {
    readonly world: World;
    readonly modes: Readonly<Record<string, typeof GameMode | undefined>>;
    readonly maps: Readonly<Record<string, MapDefinition | undefined>>;
    onResume(): void;
  };
  readonly mode: string;
  readonly map: string;
  readonly preferences: ClientPreferences;
  readonly currentPage: MenuPage;
  readonly sessionStarted: boolean;
  /** A launch is in flight. */
  readonly busy: boolean;
  /** The text of the error line. */
  readonly message: string;
  show(page: MenuPage): void;
  choose(choice: Partial<Pick<MenuModel, 'mode' | 'map'>>): void;
  /** Applies and saves the changes. */
  changePreferences(changes: Partial<ClientPreferences>): void;
  launch(): Promise<void>;
}
