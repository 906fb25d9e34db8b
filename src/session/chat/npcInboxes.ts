import { CHAT_LIMITS } from './chatLimits.ts';
import { type ChatEnvelope, hasExpired } from './message/chatEnvelope.ts';

/** Bounded inbox per NPC, garbage-collected with the NPC. */
export class NpcInboxes {
  readonly #inboxes = new WeakMap<object, ChatEnvelope[]>();

  /** The NPC's unexpired messages. */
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
      // Evict an expired message if there is one, otherwise the oldest.
      const expired = inbox.findIndex((old) => hasExpired(old, message.at));
      inbox.splice(Math.max(0, expired), 1);
    }
    inbox.push(message);
  }
}
