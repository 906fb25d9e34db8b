import { isCharacterModel } from '#content/characters/characterModels.ts';
import { fieldsOf } from '#core/plainData.ts';
import { mergeChanges, readSaved, STORAGE_PREFIX, save } from '../settings/storage.ts';

export const LAUNCHER_KEY = `${STORAGE_PREFIX}session.v1`;

/** By field id. */
export type FieldValues = Readonly<Record<string, unknown>>;
export type FieldsByMode = Record<string, FieldValues | undefined>;

/** A local session as set up on the Play page. */
export interface LaunchRecord {
  readonly map: string;
  readonly mode: string;
  readonly settings?: FieldValues;
  /** The ids of optional gameplay systems. */
  readonly systems?: readonly string[];
  readonly playerPreferences?: FieldValues;
  /** Empty for the role's default model. */
  readonly playerModel?: string;
}

/** What the main menu remembers from run to run. */
export interface LauncherChoices {
  mode: string;
  map: string;
  /** Session field values, by mode id. */
  readonly values: FieldsByMode;
  /** The ids of the optional gameplay systems, in the order in which they were switched on. */
  optional: readonly string[];
  /** Player field values, by mode id. */
  readonly playerChoices: FieldsByMode;
  /** Empty for the role's default model. */
  playerModel: string;
}

const textList = (saved: unknown): string[] =>
  Array.isArray(saved) ? saved.filter((entry) => typeof entry === 'string') : [];
const modelOf = (saved: unknown): string => (isCharacterModel(saved) ? saved : '');

/** Reads a launch record that may come from anywhere. An invalid choice costs only itself; the ids are not looked up. */
export function readLaunchRecord(saved: unknown): LaunchRecord {
  const { map, mode, settings, systems, playerPreferences, playerModel } = fieldsOf(saved);
  return {
    map: String(map),
    mode: String(mode),
    settings: fieldsOf(settings),
    systems: textList(systems),
    playerPreferences: fieldsOf(playerPreferences),
    playerModel: modelOf(playerModel),
  };
}

const savedLauncher = () => fieldsOf(readSaved(LAUNCHER_KEY, {}));

const byMode = (saved: unknown): FieldsByMode =>
  Object.fromEntries(Object.entries(fieldsOf(saved)).map(([mode, values]) => [mode, fieldsOf(values)]));

/** The mode that the player last chose in the main menu. */
export function savedLauncherMode(): string | undefined {
  const { mode } = savedLauncher();
  return typeof mode === 'string' ? mode : undefined;
}

export interface InstalledContent {
  readonly modeIds: readonly string[];
  readonly mapIds: readonly string[];
  readonly requestedMode: string | undefined;
  readonly loadedMap: string;
  /** The window's address names the loaded map, which then wins over the saved one. */
  readonly isMapRequested: boolean;
}

/** A saved field that is invalid, or names content that is gone, costs only itself. */
export function readLauncherChoices(content: InstalledContent): LauncherChoices {
  const { modeIds, mapIds, requestedMode, loadedMap, isMapRequested } = content;
  const saved = savedLauncher();
  const installedMode = (wanted: unknown) => modeIds.find((id) => id === wanted);
  const mode = installedMode(requestedMode) ?? installedMode(saved.mode) ?? modeIds[0] ?? '';
  const playerChoices = byMode(saved.playerPreferences);
  // Older records hold one team for all modes.
  if (typeof saved.playerTeam === 'string') playerChoices[mode] ??= { team: saved.playerTeam };
  return {
    mode,
    map: (isMapRequested ? undefined : mapIds.find((id) => id === saved.map)) ?? loadedMap,
    values: byMode(saved.settings),
    optional: textList(saved.systems),
    playerChoices,
    playerModel: modelOf(saved.playerModel),
  };
}

/** The choices as they are saved. */
export function launcherFields(choices: LauncherChoices) {
  const { mode, map, values, optional, playerChoices, playerModel } = choices;
  return {
    mode,
    map,
    settings: { ...values },
    systems: optional,
    playerPreferences: { ...playerChoices },
    playerModel,
  };
}

export type LauncherFields = ReturnType<typeof launcherFields>;

/** Saves what this window changed. */
export function saveLauncherChoices(
  content: InstalledContent,
  before: LauncherFields,
  after: LauncherFields,
): void {
  const saved = readLauncherChoices({ ...content, requestedMode: undefined, isMapRequested: false });
  save(LAUNCHER_KEY, mergeChanges(launcherFields(saved), before, after));
}
