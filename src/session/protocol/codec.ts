// Converts messages to and from JSON text.
import { isRecord } from '#core/plainData.ts';
import { NEGATIVE_INFINITY, POSITIVE_INFINITY, packetNumbers } from '../replication/stateText.ts';
import type { WireMessage } from './messages.ts';

/** Returns the JSON text of a message or a part of one. Numbers are rounded to 0.001, except in controller memory. */
export const encode = packetNumbers;

/** Replaces the reserved strings in parsed data. As a reviver, it would take several times as long as the parsing. */
function restoreInfinities(value: unknown): unknown {
  if (value === POSITIVE_INFINITY) return Infinity;
  if (value === NEGATIVE_INFINITY) return -Infinity;
  if (typeof value === 'object' && value !== null) {
    const members = value as Record<string, unknown>;
    for (const key of Object.keys(members)) members[key] = restoreInfinities(members[key]);
  }
  return value;
}

/** Throws for text that is longer than `limit` characters, or is no message. */
export function decode(data: unknown, limit = Infinity): WireMessage {
  const text = String(data);
  if (text.length > limit) throw new Error('Message too large');
  const mayHoldInfinity = /∞|\\u221e/i.test(text);
  const message: unknown = mayHoldInfinity ? restoreInfinities(JSON.parse(text)) : JSON.parse(text);
  if (!isRecord(message) || typeof message.t !== 'string') throw new Error('Malformed message');
  // Replicated state holds only finite numbers, so there it is text, such as a name.
  if (mayHoldInfinity && message.t === 'snapshot') message.p = JSON.parse(text).p;
  return message as WireMessage;
}
