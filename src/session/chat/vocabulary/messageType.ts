import { plainText } from '../plainText.ts';
import { boundedSetting } from './boundedSetting.ts';
import { type ArgumentSettings, type ChatArgument, messageArguments } from './messageArguments.ts';

/** A kind of message: plain text, or a request or report that carries values and may be called by a slash command. */
export interface ChatMessageType {
  readonly id: string;
  readonly label: string;
  /** What a message says that comes without text. */
  readonly text: string | undefined;
  /** Where such messages always go; without one the sender chooses. */
  readonly channel: string | undefined;
  readonly args: readonly ChatArgument[];
  /** What a message must point at. */
  readonly target: 'position' | 'entity' | undefined;
  readonly expiresAfterSeconds: number | undefined;
  /** Between two such messages of the same sender. */
  readonly cooldownSeconds: number;
  /** What runs once for each message. */
  readonly handler: string | undefined;
  /** The word after the slash. */
  readonly command: string | undefined;
  readonly owner: string;
}

/** What an author says of a type. All of it may be missing. */
export interface MessageSettings extends Partial<Omit<ChatMessageType, 'id' | 'owner' | 'args'>> {
  readonly args?: readonly ArgumentSettings[];
}

/** Seconds that somebody may have to wait between two messages of a type. */
export const LONGEST_COOLDOWN = 600;

const LONGEST_LABEL = 48;
const LONGEST_TEXT = 240;

/** The type that an author describes, with the channel and the handler that were found already. */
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
    label: plainText(label ?? givenId, LONGEST_LABEL),
    text: text === undefined || text === null ? undefined : plainText(text, LONGEST_TEXT),
    channel: known.channel,
    args: declared,
    target,
    expiresAfterSeconds: boundedSetting(expiresAfterSeconds, 'expiresAfterSeconds', 1, 3600, undefined),
    cooldownSeconds: boundedSetting(cooldownSeconds, 'cooldownSeconds', 0, LONGEST_COOLDOWN, 0),
    handler: known.handler,
    command: undefined,
    owner: known.owner,
  };
}
