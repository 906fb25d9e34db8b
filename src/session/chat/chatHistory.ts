import { type ChatEnvelope, hasExpired } from './message/chatEnvelope.ts';
import type { ChatParty } from './message/chatParty.ts';
import type { ChatChannel } from './registry/chatChannel.ts';

export interface HistoryEntry {
  readonly message: ChatEnvelope;
  /** Snapshot of the sender at send time. */
  readonly sender: ChatParty;
  /** `partyKey`s of all recipients. */
  readonly readers: ReadonlySet<string>;
  /** Restricted to specific recipients, and so hidden from late joiners too. */
  readonly isPrivate: boolean;
}

/** Bounded message history per channel. */
export class ChatHistory {
  readonly #kept = new Map<string, HistoryEntry[]>();

  add({ id, history }: ChatChannel, message: HistoryEntry): void {
    if (history === 0) return;
    const kept = this.#kept.get(id) ?? [];
    this.#kept.set(id, kept);
    kept.push(message);
    if (kept.length > history) kept.splice(0, kept.length - history);
  }

  /** The unexpired messages that `reader` may see, oldest first, on the channels that `channelOf` resolves. */
  readableBy(
    reader: string,
    now: number,
    channelOf: (id: string) => ChatChannel | undefined,
    admits: (channel: ChatChannel, sender: ChatParty) => boolean,
  ): ChatEnvelope[] {
    const shown: ChatEnvelope[] = [];
    for (const [id, kept] of this.#kept) {
      const channel = channelOf(id);
      if (!channel) continue;
      for (const { message, sender, readers, isPrivate } of kept) {
        const isOpen = readers.has(reader) || (channel.lateHistory && !isPrivate);
        if (isOpen && !hasExpired(message, now) && admits(channel, sender)) shown.push(message);
      }
    }
    return shown.sort((a, b) => a.at - b.at);
  }
}
