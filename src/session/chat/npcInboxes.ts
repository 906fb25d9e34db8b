import { type ChatEnvelope, hasExpired } from './chatEnvelope.ts';
import { CHAT_LIMITS } from './chatLimits.ts';

/** What the characters of the game were told lately. An inbox goes with whom it belongs to. */
export class NpcInboxes {
  readonly #inboxes = new WeakMap<object, ChatEnvelope[]>();

  /** Their messages that still count. */
  read(npc: object, now: number): ChatEnvelope[] {
    return (this.#inboxes.get(npc) ?? []).filter((message) => !hasExpired(message, now));
  }

  add(npc: object, message: ChatEnvelope): void {
    let inbox = this.#inboxes.get(npc);
    if (!inbox) {
      inbox = [];
      this.#inboxes.set(npc, inbox);
    }
    if (inbox.length >= CHAT_LIMITS.inbox) {
      // Room is made where it costs nothing, else by the oldest.
      const expired = inbox.findIndex((old) => hasExpired(old, message.at));
      inbox.splice(Math.max(0, expired), 1);
    }
    inbox.push(message);
  }
}
