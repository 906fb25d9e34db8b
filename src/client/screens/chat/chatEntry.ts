import { fieldsOf, isRecord } from '#core/plainData.ts';
import { scalarText } from '#session/chat/message/plainText.ts';

export interface ChatEntry {
  readonly id: unknown;
  readonly channel: string;
  /** The channel's. Empty in the panel's own lines. */
  readonly label: string;
  readonly name: string;
  readonly text: string;
  readonly system: boolean;
  readonly replyTo: unknown;
  /** The panel's clock, in milliseconds. */
  readonly receivedAt: number;
}

const MAX_NAME_LENGTH = 48;
const MAX_TEXT_LENGTH = 500;

/** Reads a delivery: `{ message: envelope }`, or an older server's `{ name, text }`. Undefined if it has no text. */
export function chatEntry(delivery: unknown, receivedAt: number): ChatEntry | undefined {
  if (!isRecord(delivery)) return undefined;
  const message = isRecord(delivery.message) ? delivery.message : delivery;
  const sender = fieldsOf(message.sender);
  const text = scalarText(message.text).slice(0, MAX_TEXT_LENGTH);
  if (!text) return undefined;
  return {
    id: message.id ?? undefined,
    channel: scalarText(message.channel) || 'public',
    label: scalarText(delivery.label).slice(0, MAX_NAME_LENGTH),
    name: (scalarText(sender.name) || scalarText(delivery.name) || 'Player').slice(0, MAX_NAME_LENGTH),
    text,
    system: sender.kind === 'system',
    replyTo: message.replyTo ?? undefined,
    receivedAt,
  };
}
