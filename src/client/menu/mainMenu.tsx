import type { ComponentChild } from 'preact';
import { playerValues } from '#content/definitions/session/playerFields.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { World } from '#game/world/world.ts';
import type { MapDefinition } from '#simulation/map/mapDefinition.ts';
import { type ClientPreferences, clientValues, PREFERENCES_KEY } from '../settings/clientPreferences.ts';
import { savedPlayerPreferences } from '../settings/playerPreferences.ts';
import { readSaved, save } from '../settings/storage.ts';
import { mountView, Store } from '../ui/store.ts';
import { LAUNCHER_KEY, type LaunchRecord } from './launcherRecord.ts';
import type { MenuModel, MenuPage } from './menuModel.ts';
import { MenuView } from './menuView.tsx';
import { SettingsPage } from './settingsPage.tsx';

export interface MainMenuOptions {
  readonly world: World;
  readonly modes: Readonly<Record<string, typeof GameMode | undefined>>;
  readonly maps: Readonly<Record<string, MapDefinition | undefined>>;
  /** The mode to preselect. */
  readonly mode: string | undefined;
  onLaunch(launch: LaunchRecord): Promise<void>;
  onResume(): void;
  applyPreferences(preferences: ClientPreferences): void;
}

/** The launcher of the game window. It hands every launch and resume to its owner, which also opens and closes it. */
export class MainMenu extends Store implements MenuModel {
  mode: string;
  map: string;
  preferences = clientValues(readSaved(PREFERENCES_KEY, {}));
  currentPage: MenuPage = 'home';
  /** Set by the owner. */
  sessionStarted = false;
  busy = false;
  message = '';
  readonly #root: HTMLElement;
  readonly options: MainMenuOptions;

  constructor(root: HTMLElement, options: MainMenuOptions) {
    super();
    this.#root = root;
    this.options = options;
    const { mode = '', modes, world } = options;
    this.mode = modes[mode] ? mode : (Object.keys(modes)[0] ?? '');
    this.map = world.map.def.id;
    options.applyPreferences(this.preferences);
    root.replaceChildren();
    mountView(this, root, () => !root.hidden && <MenuView menu={this} />);
  }

  open(): void {
    this.#root.hidden = false;
    this.show(this.currentPage);
  }

  close(): void {
    this.#root.hidden = true;
    this.notify();
  }

  show(page: MenuPage): void {
    this.currentPage = page;
    this.error('');
  }

  error(message: string): void {
    this.message = message;
    this.notify();
  }

  /** The settings page, for the pause menu. */
  renderSettings(): ComponentChild {
    return <SettingsPage menu={this} />;
  }

  changePreferences(changes: Partial<ClientPreferences>): void {
    this.preferences = clientValues({ ...this.preferences, ...changes });
    this.options.applyPreferences(this.preferences);
    save(PREFERENCES_KEY, this.preferences);
  }

  choose(choice: Partial<Pick<MenuModel, 'mode' | 'map'>>): void {
    Object.assign(this, choice);
    save(LAUNCHER_KEY, { mode: this.mode, map: this.map });
    this.notify();
  }

  async launch(): Promise<void> {
    const { mode, map, options } = this;
    const Mode = options.modes[mode];
    if (this.busy || !Mode) return;
    this.busy = true;
    this.error('');
    try {
      const playerPreferences = playerValues(Mode, options.maps[map], savedPlayerPreferences(mode));
      await options.onLaunch({ map, mode, playerPreferences });
    } catch (failure) {
      this.message = `Could not start: ${reasonOf(failure)}`;
    }
    this.busy = false;
    this.notify();
  }
}
