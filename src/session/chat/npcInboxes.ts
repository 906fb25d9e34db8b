import { type ChatEnvelope, hasExpired } from './chatEnvelope.ts';
import { CHAT_LIMITS } from './chatLimits.ts';

/** What the characters of the game were told lately. An inbox goes with whom it belongs to. */
export class NpcInboxes {
  readonly #inboxes = new WeakMap<object, readonly ChatEnvelope[]>();

  /** Their messages that still count. */
  read(npc: object, now: number): ChatEnvelope[] {
    const current = (this.#inboxes.get(npc) ?? []).filter((message) => !hasExpired(message, now));
    this.#inboxes.set(npc, current);
    return [...current];
  }

  add(npc: object, message: ChatEnvelope): void {
    this.#inboxes.set(npc, [...this.read(npc, message.at), message].slice(-CHAT_LIMITS.inbox));
  }
}
