/*
 * Computes who gets a message by running players and living NPCs through one shared check. The
 * adapters supply the candidates, `describeParty` turns each into a `ChatParty`, and `allowed`
 * applies the audience rule. The check also records the key of whoever passes, so `keys` is
 * complete only after both lists are filtered.
 */
import type { ChatAdapters, ChatBody, ChatPlayer } from './chatAdapters.ts';
import { type ChatSender, describeParty } from './describeParty.ts';
import { type ChatParty, partyKey } from './message/chatParty.ts';

export interface Recipients<Body, Player> {
  readonly players: readonly Player[];
  readonly npcs: readonly Body[];
  /** `partyKey`s of all recipients. */
  readonly keys: ReadonlySet<string>;
}

/** The players and NPCs that receive a message under its channel's audience rule. */
export function recipientsOf<Body extends ChatBody, Player extends ChatPlayer<Body>>(
  adapters: ChatAdapters<Body, Player>,
  sender: ChatParty,
  allowed: (reader: ChatParty) => boolean,
  permitted?: ReadonlySet<string>,
): Recipients<Body, Player> {
  const senderKey = partyKey(sender);
  const keys = new Set<string>();
  const reads = (candidate: ChatSender<Body, Player>): boolean => {
    const reader = describeParty(adapters, candidate);
    const key = partyKey(reader);
    // Players see their own messages; NPCs don't receive theirs.
    const isOwn = reader.kind === 'npc' && key === senderKey;
    // `permitted` can only narrow the audience: without it nobody is excluded here, and with it
    // `allowed` must still agree.
    if (isOwn || permitted?.has(key) === false || !allowed(reader)) return false;
    keys.add(key);
    return true;
  };
  const players = adapters.participants?.().filter((reference) => reads({ kind: 'participant', reference }));
  const npcs = adapters.npcs?.().filter((npc) => npc.alive && reads({ kind: 'npc', reference: npc }));
  return { players: players ?? [], npcs: npcs ?? [], keys };
}
