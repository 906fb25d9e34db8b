import type { GameMode } from '#game/modes/gameMode.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import type { World } from '#game/world/world.ts';
import type { MapDefinition } from '#simulation/map/mapDefinition.ts';
import {
  CLIENT_DEFAULTS,
  type ClientPreferences,
  clientValues,
  savedPreferences,
  savePreferences,
} from '../settings/clientPreferences.ts';
import { Store } from '../ui/store.ts';
import type { VoiceClient } from '../voice/voiceClient.ts';
import {
  type FieldsByMode,
  type InstalledContent,
  type LauncherChoices,
  type LauncherFields,
  type LaunchRecord,
  launcherFields,
  readLauncherChoices,
  saveLauncherChoices,
} from './launcherRecord.ts';
import type { JoinTarget } from './servers/joinForm.ts';
import { WorkshopState } from './workshop/workshopState.ts';

export type MenuPage = 'home' | 'start' | 'join' | 'settings' | 'addons' | 'workshop';

export interface MainMenuOptions {
  readonly world: World & { readonly packages: PackageManager; readonly voiceClient?: VoiceClient };
  readonly modes: Readonly<Record<string, typeof GameMode | undefined>>;
  readonly maps: Readonly<Record<string, MapDefinition | undefined>>;
  /** The mode to preselect. */
  readonly mode: string | undefined;
  /** Whether the window's address names the loaded map. */
  readonly isMapRequested: boolean;
  onLaunch(launch: LaunchRecord): Promise<void>;
  onJoin(target: JoinTarget): Promise<unknown>;
  onResume(): void;
  onShow(page: MenuPage): void;
  applyPreferences(preferences: ClientPreferences): void;
}

export interface MenuProps {
  readonly menu: MenuState;
}

/** The main menu's state. It needs no page. */
export class MenuState extends Store implements LauncherChoices {
  readonly options: MainMenuOptions;
  readonly world: MainMenuOptions['world'];
  readonly modes: MainMenuOptions['modes'];
  readonly maps: MainMenuOptions['maps'];
  mode: string;
  map: string;
  readonly values: FieldsByMode;
  optional: readonly string[];
  readonly playerChoices: FieldsByMode;
  playerModel: string;
  readonly #content: InstalledContent;
  #savedChoices: LauncherFields;
  /** Kept here, so that an outfit survives page changes. */
  readonly workshopState = new WorkshopState();
  /** The Character Workshop's preview, while its page shows. */
  workshopPreview: { update(dt: number): void } | undefined;
  preferences = savedPreferences();
  currentPage: MenuPage = 'home';
  /** Set by the owner. */
  sessionStarted = false;
  /** A launch or a join is in flight. */
  busy = false;
  /** It is a launch. */
  starting = false;
  /** The text of the error line. */
  message = '';

  constructor(options: MainMenuOptions) {
    super();
    this.options = options;
    this.#content = {
      modeIds: Object.keys(options.modes),
      mapIds: Object.keys(options.maps),
      requestedMode: options.mode,
      loadedMap: options.world.map.def.id,
      isMapRequested: options.isMapRequested,
    };
    ({ world: this.world, modes: this.modes, maps: this.maps } = options);
    ({
      mode: this.mode,
      map: this.map,
      values: this.values,
      optional: this.optional,
      playerChoices: this.playerChoices,
      playerModel: this.playerModel,
    } = readLauncherChoices(this.#content));
    this.#savedChoices = launcherFields(this);
    options.applyPreferences(this.preferences);
  }

  show(page: MenuPage): void {
    this.currentPage = page;
    this.error('');
    this.options.onShow(page);
  }

  error(message: string): void {
    this.message = message;
    this.notify();
  }

  /** Saves the choices, and redraws them. */
  persist(): void {
    const changed = launcherFields(this);
    saveLauncherChoices(this.#content, this.#savedChoices, changed);
    this.#savedChoices = changed;
    this.notify();
  }

  /** Also resets what other windows have saved. */
  resetPreferences(): void {
    this.preferences = savedPreferences();
    this.changePreferences(CLIENT_DEFAULTS);
  }

  /** Validates, applies and saves the changes. */
  changePreferences(changes: Partial<ClientPreferences>): void {
    const before = this.preferences;
    this.preferences = clientValues({ ...before, ...changes });
    this.options.applyPreferences(this.preferences);
    savePreferences(before, this.preferences);
    this.notify();
  }
}
