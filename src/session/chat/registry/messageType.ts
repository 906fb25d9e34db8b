import { recordKeys } from '#core/plainData.ts';
import { plainText } from '../message/plainText.ts';
import { boundedSetting } from './boundedSetting.ts';
import { type ArgumentSettings, type ChatArgument, messageArguments } from './messageArguments.ts';

/** A kind of message: plain text, or a structured request or report with arguments and an optional slash command. */
export interface ChatMessageType {
  readonly id: string;
  readonly label: string;
  /** Default text of a message sent without any. */
  readonly text: string | undefined;
  /** Fixed channel; if undefined, the sender chooses. */
  readonly channel: string | undefined;
  readonly args: readonly ChatArgument[];
  /** The kind of target that a message requires. */
  readonly target: 'position' | 'entity' | undefined;
  readonly expiresAfterSeconds: number | undefined;
  /** Minimum time between two messages of this type from one sender. */
  readonly cooldownSeconds: number;
  /** Id of the handler that runs once per message. */
  readonly handler: string | undefined;
  /** Slash command name, without the slash. */
  readonly command: string | undefined;
  readonly owner: string;
}

/** Author-supplied message type settings, all optional. */
export interface MessageSettings extends Partial<Omit<ChatMessageType, 'id' | 'owner' | 'args'>> {
  readonly args?: readonly ArgumentSettings[];
}

export const MESSAGE_FIELDS = recordKeys<keyof MessageSettings>({
  label: true,
  text: true,
  channel: true,
  args: true,
  target: true,
  expiresAfterSeconds: true,
  cooldownSeconds: true,
  handler: true,
  command: true,
});

export const MAX_COOLDOWN_SECONDS = 600;

const MAX_LABEL_LENGTH = 48;
const MAX_TEXT_LENGTH = 240;

/** Validates the settings and builds the message type. `known` holds the already resolved ids. */
export function messageType(
  settings: MessageSettings,
  givenId: string,
  known: Pick<ChatMessageType, 'id' | 'channel' | 'handler' | 'owner'>,
): ChatMessageType {
  const { id } = known;
  const { label, text, args, expiresAfterSeconds, cooldownSeconds } = settings;
  const target = settings.target ?? undefined;
  const declared = messageArguments(id, args);
  if (target !== undefined && target !== 'position' && target !== 'entity') {
    throw new Error(`${id}: target must be "position" or "entity"`);
  }
  return {
    id,
    label: plainText(label ?? givenId, MAX_LABEL_LENGTH),
    text: text === undefined || text === null ? undefined : plainText(text, MAX_TEXT_LENGTH),
    channel: known.channel,
    args: declared,
    target,
    expiresAfterSeconds: boundedSetting(expiresAfterSeconds, 'expiresAfterSeconds', 1, 3600, undefined),
    cooldownSeconds: boundedSetting(cooldownSeconds, 'cooldownSeconds', 0, MAX_COOLDOWN_SECONDS, 0),
    handler: known.handler,
    command: undefined,
    owner: known.owner,
  };
}
