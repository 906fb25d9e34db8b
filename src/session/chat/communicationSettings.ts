import { freezeData } from '#core/plainData.ts';

/** When a character may use a radio: while holding one, while carrying one, or always. */
export type RadioAccess = 'equipped' | 'carried' | 'always';

export interface CommunicationSettings {
  /** Default text channel: "public", "proximity" or a channel id. */
  readonly textDefault: string;
  /** When a character may use a radio: while holding one, while carrying one, or always. */
  readonly radioAccess: RadioAccess;
}

export const COMMUNICATION_DEFAULTS: CommunicationSettings = freezeData({
  textDefault: 'public',
  radioAccess: 'equipped',
});

const CHANNEL_ID = /^[a-z][\w.-]{0,95}$/;
const ACCESSES: readonly unknown[] = ['equipped', 'carried', 'always'] satisfies RadioAccess[];

/** Merges and validates settings from authors and hosts; later sources override earlier ones. */
export function communicationSettings(
  ...sources: readonly (Partial<CommunicationSettings> | undefined)[]
): CommunicationSettings {
  let { textDefault, radioAccess } = COMMUNICATION_DEFAULTS;
  for (const source of sources) {
    textDefault = source?.textDefault ?? textDefault;
    radioAccess = source?.radioAccess ?? radioAccess;
    if (typeof textDefault !== 'string' || !CHANNEL_ID.test(textDefault)) {
      throw new Error('communication.textDefault must be "public", "proximity" or a channel ID');
    }
    if (!ACCESSES.includes(radioAccess)) {
      throw new Error('communication.radioAccess must be "equipped", "carried" or "always"');
    }
  }
  return Object.freeze({ textDefault, radioAccess });
}
