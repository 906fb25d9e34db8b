import { recordKeys } from '#core/plainData.ts';
import { plainText } from '../message/plainText.ts';
import { boundedSetting } from './boundedSetting.ts';

/** Default range of a proximity channel, in metres. */
export const DEFAULT_RANGE = 30;

export interface ChatChannel {
  readonly id: string;
  readonly label: string;
  /** Id of the audience that may read. */
  readonly audience: string;
  /** Id of the audience that may write; defaults to `audience`. */
  readonly send: string | undefined;
  /** In metres; used by proximity audiences. */
  readonly range: number;
  /** In characters. */
  readonly maxLength: number;
  /** Number of messages kept. */
  readonly history: number;
  /** Minimum time between two messages from one sender. */
  readonly cooldownSeconds: number;
  /** Late joiners may read earlier messages. */
  readonly lateHistory: boolean;
  readonly owner: string;
}

/** Author-supplied channel settings, all optional. */
export type ChannelSettings = Partial<Omit<ChatChannel, 'id' | 'owner'>>;

export const CHANNEL_FIELDS = recordKeys<keyof ChannelSettings>({
  label: true,
  audience: true,
  send: true,
  range: true,
  maxLength: true,
  history: true,
  cooldownSeconds: true,
  lateHistory: true,
});

const MAX_LABEL_LENGTH = 40;

/** Validates the settings and builds the channel. `known` holds the already resolved ids. */
export function chatChannel(
  settings: ChannelSettings,
  givenId: string,
  known: Pick<ChatChannel, 'id' | 'audience' | 'send' | 'owner'>,
): ChatChannel {
  const { label, range, maxLength, history, cooldownSeconds, lateHistory } = settings;
  return Object.freeze({
    id: known.id,
    label: plainText(label ?? givenId, MAX_LABEL_LENGTH),
    audience: known.audience,
    send: known.send,
    range: boundedSetting(range, 'range', 1, 1000, DEFAULT_RANGE),
    maxLength: boundedSetting(maxLength, 'maxLength', 1, 500, 240),
    history: boundedSetting(history, 'history', 0, 200, 50),
    cooldownSeconds: boundedSetting(cooldownSeconds, 'cooldownSeconds', 0, 60, 0.25),
    lateHistory: lateHistory === true,
    owner: known.owner,
  });
}
