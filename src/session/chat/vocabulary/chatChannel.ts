import { plainText } from '../plainText.ts';
import { boundedSetting } from './boundedSetting.ts';

/** Metres that a voice carries where nobody has said otherwise. */
export const DEFAULT_RANGE = 30;

export interface ChatChannel {
  readonly id: string;
  readonly label: string;
  /** The audience that reads it. */
  readonly audience: string;
  /** The audience that may write; without one, whoever may read. */
  readonly send: string | undefined;
  /** Metres, for audiences that ask who is near. */
  readonly range: number;
  /** Characters. */
  readonly maxLength: number;
  /** How many messages are kept. */
  readonly history: number;
  /** Between two messages of the same sender. */
  readonly cooldownSeconds: number;
  /** Whoever comes later may read what was written before. */
  readonly lateHistory: boolean;
  readonly owner: string;
}

/** What an author says of a channel. All of it may be missing. */
export type ChannelSettings = Partial<Omit<ChatChannel, 'id' | 'owner'>>;

const LONGEST_LABEL = 40;

/** The channel that an author describes, among audiences that were found already. */
export function chatChannel(
  settings: ChannelSettings,
  givenId: string,
  known: Pick<ChatChannel, 'id' | 'audience' | 'send' | 'owner'>,
): ChatChannel {
  const { label, range, maxLength, history, cooldownSeconds, lateHistory } = settings;
  return Object.freeze({
    id: known.id,
    label: plainText(label ?? givenId, LONGEST_LABEL),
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
