export interface Place {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

/** Somebody who writes or may read, as the rules of channels know them. */
export interface ChatParty {
  readonly kind: 'participant' | 'npc' | 'system';
  readonly id: number | string;
  readonly name: string;
  readonly alive: boolean;
  readonly team: unknown;
  /** Missing for whoever has no body. */
  readonly position: Place | undefined;
}

/** Who it is, whatever has become of them meanwhile. */
export const partyKey = ({ kind, id }: Pick<ChatParty, 'kind' | 'id'>): string => `${kind}:${id}`;
