import type { SessionField } from '#content/definitions/session/sessionField.ts';
import { modeValues, type SessionMode, sessionFields } from '#content/definitions/session/sessionSettings.ts';
import { isRecord } from '#core/plainData.ts';

export type SessionRow = readonly [label: string, value: string];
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
): SessionRow[] {
  const { settings }: { settings?: unknown } = mode?.options ?? {};
  return [
    ['Session', 'Local game (this computer hosts it)'],
    ['Mode', Mode?.label || modeId || ''],
    ['Map', map.def.label || map.def.id],
    ...(Mode ? settingRows(Mode, settings) : []),
  ];
}

function settingRows(Mode: SessionMode, settings: unknown): SessionRow[] {
  const values = modeValues(Mode, isRecord(settings) ? settings : {});
  return sessionFields(Mode).map((field) => [field.label || field.id, valueText(field, values[field.id])]);
}

function valueText({ options }: SessionField, value: unknown): string {
  if (typeof value === 'boolean') return value ? 'On' : 'Off';
  return options?.find((option) => option.value === value)?.label ?? String(value);
}
