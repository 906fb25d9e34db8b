import type { ChatAdapters, ChatBody, ChatPlayer } from './chatAdapters.ts';
import { type ChatParty, partyKey } from './chatParty.ts';
import { type ChatSender, describeParty } from './describeParty.ts';

export interface Recipients<Body, Player> {
  readonly players: readonly Player[];
  readonly npcs: readonly Body[];
  /** Of all of them. */
  readonly keys: ReadonlySet<string>;
}

/** Everybody whom a message of the sender reaches, if the rules of its channel let them read it. */
export function recipientsOf<Body extends ChatBody, Player extends ChatPlayer<Body>>(
  adapters: ChatAdapters<Body, Player>,
  sender: ChatParty,
  allowed: (reader: ChatParty) => boolean,
  permitted?: ReadonlySet<string>,
): Recipients<Body, Player> {
  const senderKey = partyKey(sender);
  const keys = new Set<string>();
  const reads = (someone: ChatSender<Body, Player>): boolean => {
    const reader = describeParty(adapters, someone);
    const key = partyKey(reader);
    // Players see their own lines in the chat; characters of the game know what they said.
    const isOwn = reader.kind === 'npc' && key === senderKey;
    if (isOwn || permitted?.has(key) === false || !allowed(reader)) return false;
    keys.add(key);
    return true;
  };
  const players = adapters.participants?.().filter((reference) => reads({ kind: 'participant', reference }));
  const npcs = adapters.npcs?.().filter((npc) => npc.alive && reads({ kind: 'npc', reference: npc }));
  return { players: players ?? [], npcs: npcs ?? [], keys };
}
