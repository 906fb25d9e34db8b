import type { SessionField } from '#content/definitions/session/sessionField.ts';
import { modeValues, type SessionMode, sessionFields } from '#content/definitions/session/sessionSettings.ts';
import { fieldsOf } from '#core/plainData.ts';
import type { Welcome } from '#session/protocol/messages.ts';

type SessionRow = readonly [label: string, value: string];
export type DescribedMode = SessionMode & { readonly label?: string };

export interface SessionWorld {
  readonly modeId: string | undefined;
  readonly mode: { readonly options?: object } | undefined;
  readonly map: { readonly def: { readonly id: string; readonly label?: string } };
}

/** The rows of the pause menu's "This server" tab. */
export function serverRows(
  { modeId, mode, map }: SessionWorld,
  Mode: DescribedMode | undefined,
  remote?: Welcome,
): SessionRow[] {
  if (remote) return [...remoteRows(remote), ...(Mode ? settingRows(Mode, remote.session.settings) : [])];
  const { settings }: { settings?: unknown } = mode?.options ?? {};
  return [
    ['Session', 'Local game (this computer hosts it)'],
    ['Mode', Mode?.label || modeId || ''],
    ['Map', map.def.label || map.def.id],
    ...(Mode ? settingRows(Mode, settings) : []),
  ];
}

const SERVER_SETTINGS = [
  ['tickRate', 'Tick rate', ' Hz'],
  ['snapshotRate', 'Snapshot rate', ' Hz'],
  ['statusRate', 'Status rate', ' Hz'],
  ['interestRange', 'Interest range', ' m'],
  ['roundRestartDelay', 'Round restart delay', ' s'],
  ['maxPlayers', 'Max players', ''],
] as const;

function remoteRows({ server, serverSettings = {} }: Welcome): SessionRow[] {
  const rows: SessionRow[] = [
    ['Server', server.name || 'Server'],
    ['Mode', server.modeLabel],
    ['Map', server.mapLabel],
  ];
  if (server.motd) rows.push(['Message', server.motd]);
  for (const [key, label, unit] of SERVER_SETTINGS) {
    const value = serverSettings[key];
    if (typeof value === 'number')
      rows.push([label, key === 'interestRange' && value === 0 ? 'Everything' : value + unit]);
  }
  return rows;
}

function settingRows(Mode: SessionMode, settings: unknown): SessionRow[] {
  const values = modeValues(Mode, fieldsOf(settings));
  return sessionFields(Mode).map((field) => [field.label || field.id, valueText(field, values[field.id])]);
}

function valueText({ options }: SessionField, value: unknown): string {
  if (typeof value === 'boolean') return value ? 'On' : 'Off';
  return options?.find((option) => option.value === value)?.label ?? String(value);
}
