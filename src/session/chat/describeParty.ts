import type { ChatAdapters, ChatBody, ChatPlayer } from './chatAdapters.ts';
import type { ChatParty } from './message/chatParty.ts';
import { plainText } from './message/plainText.ts';
import { copyPosition } from './message/publicValues.ts';

/** A sender without a character: the engine, a package or a mode. */
export interface SystemIdentity {
  readonly id?: string;
  readonly name?: unknown;
}

export type ChatSender<Body extends ChatBody = ChatBody, Player extends ChatPlayer<Body> = ChatPlayer<Body>> =
  | { readonly kind: 'participant'; readonly reference: Player }
  | { readonly kind: 'npc'; readonly reference: Body }
  | { readonly kind: 'system'; readonly reference?: SystemIdentity | undefined };

const MAX_NAME_LENGTH = 48;

/** Takes a frozen snapshot of a sender or recipient for the audience rules. */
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
        name: plainText(reference.name ?? body?.name, MAX_NAME_LENGTH) || 'Player',
        alive: body?.alive === true,
        team: body?.team ?? reference.team,
        position: positionOf(adapters, body),
      });
    }
    case 'npc':
      return Object.freeze({
        kind,
        id: reference.netId ?? reference.id ?? '',
        name: plainText(reference.name, MAX_NAME_LENGTH) || 'NPC',
        alive: reference.alive,
        team: reference.team,
        position: positionOf(adapters, reference),
      });
    case 'system':
      return Object.freeze({
        kind,
        id: reference?.id ?? 'system',
        name: plainText(reference?.name, MAX_NAME_LENGTH) || 'System',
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
  const position = body && adapters.positionOf?.(body);
  return position && Object.freeze(copyPosition(position));
}
