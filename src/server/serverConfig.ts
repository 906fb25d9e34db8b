// The operator's settings file. What the server can work around is a warning; only the rest stops it.
import { modeValues, settingProblems } from '#content/definitions/session/sessionSettings.ts';
import { fieldsOf, isRecord, recordKeys } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { installedContent } from '#game/installedContent.ts';
import type { ModeClass } from '#game/world/rounds/modeClass.ts';
import { resolveModeId } from '#game/world/rounds/resolveModeId.ts';
import { type CommunicationSettings, communicationSettings } from '#session/chat/communicationSettings.ts';
import { DEFAULT_PORT } from '#session/servers/discoveryProtocol.ts';
import { MASTER_SERVER_URL } from '#session/servers/masterServerUrl.ts';
import { validMasterUrl } from '#session/servers/serverList.ts';
import { isWebAddress, type ServerInfo, trimmedText } from '#session/servers/serverSummary.ts';
import { numberSetting, textSetting, unknownSettings } from '#session/servers/settingValues.ts';

const defaults = () => ({
  name: 'Zembrick server',
  motd: '',
  owner: '',
  banner: '',
  description: '',
  host: '0.0.0.0',
  port: DEFAULT_PORT as number,
  adminPassword: '',
  voiceEnabled: true,
  communication: undefined as Partial<CommunicationSettings> | undefined,
  password: '',
  maxPlayers: 16,
  maxConnectionsPerAddress: 8,
  map: 'city',
  mode: 'war',
  settings: {} as Record<string, unknown>,
  systems: [] as string[],
  tickRate: 60,
  snapshotRate: 20,
  statusRate: 5,
  interestRange: 400,
  roundRestartDelay: 12,
  public: false,
  masterServer: MASTER_SERVER_URL as string,
  compression: true,
});

type Draft = ReturnType<typeof defaults>;
export type ServerConfig = Readonly<Draft>;

export const SERVER_DEFAULTS: ServerConfig = Object.freeze(defaults());

/** The settings of a type. */
type SettingOf<Value> = {
  [Key in keyof Draft]: Draft[Key] extends Value ? Key : never;
}[keyof Draft];

const NUMBER_LIMITS: Readonly<Record<SettingOf<number>, readonly [min: number, max: number]>> = {
  port: [1, 65535],
  maxPlayers: [1, 64],
  maxConnectionsPerAddress: [1, 64],
  tickRate: [20, 120],
  snapshotRate: [5, 60],
  statusRate: [1, 20],
  roundRestartDelay: [3, 120],
  interestRange: [0, 5000],
};

/** Texts that describe the server, with their maximum lengths. */
const PUBLIC_TEXTS = {
  name: 48,
  motd: 240,
  owner: 48,
  banner: 512,
  description: 1000,
  masterServer: 512,
};

/** All other texts. */
const PRIVATE_TEXTS: Readonly<
  Record<Exclude<SettingOf<string>, keyof typeof PUBLIC_TEXTS | 'map' | 'mode'>, number>
> = { host: 255, password: 128, adminPassword: 128 };

const PASSWORDS: ReadonlySet<string> = new Set(['password', 'adminPassword']);

/**
 * A password of digits may lack its quotes. Other numbers don't keep the digits that were written: 2024.10 is read as
 * 2024.1.
 */
export const passwordText = (value: unknown): unknown =>
  Number.isSafeInteger(value) ? String(value) : value;

/** What a player typed, read like the setting: copied passwords often end with a space. */
export const typedPassword = (value: unknown): string => trimmedText(value, PRIVATE_TEXTS.password);

const SWITCHES: Readonly<Record<SettingOf<boolean>, true>> = {
  public: true,
  voiceEnabled: true,
  compression: true,
};

type ServerMode = Pick<
  ModeClass<never>,
  'label' | 'aliases' | 'settings' | 'sessionFields' | 'baseSessionFields'
> & {
  readonly multiplayer?: boolean;
};

export interface InstalledContent {
  readonly maps: Readonly<Record<string, unknown>>;
  readonly modes: Readonly<Record<string, ServerMode | undefined>>;
}

interface Reading {
  readonly input: Readonly<Record<string, unknown>>;
  readonly config: Draft;
  readonly warnings: string[];
}

/** The readers of the settings that aren't single values. */
const STRUCTURES: Readonly<
  Record<
    Exclude<keyof Draft, SettingOf<string | number | boolean>>,
    (reading: Reading, Mode: ServerMode) => void
  >
> = { communication: readCommunication, settings: readModeSettings, systems: readSystems };

/** Returns complete, valid settings. Throws if the server can't run at all. */
export function normalizeServerConfig(
  input: unknown = {},
  installed: InstalledContent,
): { config: ServerConfig; warnings: string[] } {
  if (!isRecord(input)) throw new Error('The server settings must be a JSON object');
  const config = defaults();
  const warnings = unknownSettings(input, config);
  const reading = { input, config, warnings };
  readTexts(reading, PUBLIC_TEXTS);
  checkAddresses(reading);
  readTexts(reading, PRIVATE_TEXTS);
  config.name ||= SERVER_DEFAULTS.name;
  readNumbers(reading);
  for (const key of recordKeys(SWITCHES)) {
    if (input[key] !== undefined) config[key] = input[key] === true;
  }
  const Mode = readMapAndMode(reading, installed);
  for (const read of Object.values(STRUCTURES)) read(reading, Mode);
  return { config, warnings };
}

function readTexts<Key extends SettingOf<string>>(
  { input, config, warnings }: Reading,
  maxLengths: Readonly<Record<Key, number>>,
): void {
  for (const key of recordKeys(maxLengths)) {
    const value = PASSWORDS.has(key) ? passwordText(input[key]) : input[key];
    config[key] = textSetting(key, value, maxLengths[key], warnings) ?? config[key];
  }
}

function checkAddresses({ config, warnings }: Reading): void {
  if (!validMasterUrl(config.masterServer)) {
    warnings.push('"masterServer" must be an https URL');
    config.masterServer = MASTER_SERVER_URL;
  }
  if (config.banner && !isWebAddress(config.banner)) {
    warnings.push('"banner" must be an http(s) image URL');
    config.banner = '';
  }
}

function readNumbers({ input, config, warnings }: Reading): void {
  for (const key of recordKeys(NUMBER_LIMITS)) {
    config[key] = numberSetting(key, input[key], NUMBER_LIMITS[key], warnings) ?? config[key];
  }
  if (config.snapshotRate > config.tickRate) {
    config.snapshotRate = config.tickRate;
    warnings.push(`"snapshotRate" can't exceed "tickRate"`);
  }
}

function readCommunication({ input: { communication }, config, warnings }: Reading): void {
  if (communication === undefined || communication === null) return;
  try {
    if (!isRecord(communication)) throw new Error('"communication" must be an object');
    const known = Object.keys(communicationSettings(communication));
    config.communication = Object.fromEntries(
      Object.entries(communication).filter(([key]) => known.includes(key)),
    );
  } catch (failure) {
    warnings.push(reasonOf(failure));
  }
}

function readMapAndMode({ input, config }: Reading, { maps, modes }: InstalledContent): ServerMode {
  config.map = String(input.map ?? config.map);
  config.mode = resolveModeId(String(input.mode ?? config.mode), modes);
  installedContent('map', config.map, maps);
  const Mode = installedContent('mode', config.mode, modes);
  if (!Mode.multiplayer)
    throw new Error(`${Mode.label} can't run on a server yet (it isn't a multiplayer mode)`);
  return Mode;
}

function readModeSettings({ input: { settings = {} }, config, warnings }: Reading, Mode: ServerMode): void {
  if (!isRecord(settings)) warnings.push('"settings" must be an object');
  const given = fieldsOf(settings);
  warnings.push(...settingProblems(Mode, given));
  config.settings = modeValues(Mode, given);
}

function readSystems({ input: { systems = [] }, config, warnings }: Reading): void {
  if (Array.isArray(systems) && systems.every((name) => typeof name === 'string'))
    config.systems = [...new Set(systems)];
  else warnings.push('"systems" must be a list of names');
}

interface Running {
  readonly players?: number;
  readonly mode?: { readonly label?: string };
  readonly map?: { readonly label?: string };
  readonly version: string;
}

/** The server's public description. */
export function publicInfo(config: ServerConfig, running: Running): ServerInfo {
  const { name, motd, owner, banner, description, maxPlayers, map, mode } = config;
  return {
    name,
    motd,
    owner,
    banner,
    description,
    maxPlayers,
    map,
    mode,
    official: false,
    players: running.players ?? 0,
    password: config.password !== '',
    mapLabel: running.map?.label || map,
    modeLabel: running.mode?.label || mode,
    version: running.version,
  };
}
