import { type ChatEnvelope, hasExpired } from './chatEnvelope.ts';
import type { ChatParty } from './chatParty.ts';
import type { ChatChannel } from './vocabulary/chatChannel.ts';

export interface KeptMessage {
  readonly message: ChatEnvelope;
  /** As they were when they wrote. */
  readonly sender: ChatParty;
  /** The keys of all who received it. */
  readonly readers: ReadonlySet<string>;
  /** Meant for some alone: whoever comes later doesn't read it either. */
  readonly isPrivate: boolean;
}

/** The last messages of every channel. */
export class ChatHistory {
  readonly #kept = new Map<string, KeptMessage[]>();

  keep({ id, history }: ChatChannel, message: KeptMessage): void {
    if (history === 0) return;
    const kept = this.#kept.get(id) ?? [];
    this.#kept.set(id, kept);
    kept.push(message);
    if (kept.length > history) kept.splice(0, kept.length - history);
  }

  /** What somebody may read of it now, oldest first, on the channels that are found. */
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
