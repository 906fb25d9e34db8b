import type { ChatAdapters, ChatBody, ChatPlayer } from './chatAdapters.ts';
import type { ChatParty } from './chatParty.ts';
import { plainText } from './plainText.ts';
import { placeOf } from './publicValues.ts';

/** A voice without a body: the game itself, a package or a mode. */
export interface SystemIdentity {
  readonly id?: string;
  readonly name?: unknown;
}

export type ChatSender<Body extends ChatBody = ChatBody, Player extends ChatPlayer<Body> = ChatPlayer<Body>> =
  | { readonly kind: 'participant'; readonly reference: Player }
  | { readonly kind: 'npc'; readonly reference: Body }
  | { readonly kind: 'system'; readonly reference?: SystemIdentity | undefined };

const LONGEST_NAME = 48;

/** Somebody as they are at this moment, for the rules of channels. */
export function describeParty<Body extends ChatBody, Player extends ChatPlayer<Body>>(
  adapters: ChatAdapters<Body, Player>,
  { kind, reference }: ChatSender<Body, Player>,
): ChatParty {
  switch (kind) {
    case 'participant': {
      const body = adapters.actorOf?.(reference) ?? reference.character;
      return Object.freeze({
        kind,
        id: reference.id,
        name: plainText(reference.name ?? body?.name, LONGEST_NAME) || 'Player',
        alive: body?.alive === true,
        team: body?.team ?? reference.team,
        position: positionOf(adapters, body),
      });
    }
    case 'npc':
      return Object.freeze({
        kind,
        id: reference.netId ?? reference.id ?? '',
        name: plainText(reference.name, LONGEST_NAME) || 'NPC',
        alive: reference.alive,
        team: reference.team,
        position: positionOf(adapters, reference),
      });
    case 'system':
      return Object.freeze({
        kind,
        id: reference?.id ?? 'system',
        name: plainText(reference?.name, LONGEST_NAME) || 'System',
        alive: true,
        team: undefined,
        position: undefined,
      });
  }
}

function positionOf<Body extends ChatBody>(
  adapters: Pick<ChatAdapters<Body>, 'positionOf'>,
  body: Body | undefined,
): ChatParty['position'] {
  const place = body && adapters.positionOf?.(body);
  return place && Object.freeze(placeOf(place));
}
