import { randomBytes } from 'node:crypto';
import { timingSafeEqual } from '#core/timingSafeEqual.ts';
import type { Participant } from '#game/world/participant.ts';

const TOKEN_BYTES = 24;
/** How long players may be gone: those who meet every evening go on with what they have built. */
const ABSENCE_MS = 24 * 60 * 60_000;

interface Owner {
  readonly participant: Participant;
  /** The latest, and until that has arrived, the one before. */
  tokens: readonly string[];
  readonly address: string;
  /** Undefined while the player is connected. */
  absentMs: number | undefined;
  maxAbsenceMs: number;
}

/**
 * The secrets by which players come back after a lost connection: names are public, and addresses shared. Time is counted
 * in ticks, as for `Client`.
 */
export class ReconnectTokens {
  /** By the participant's id. A public server has thousands of visitors in a day. */
  readonly #owners = new Map<number, Owner>();

  /** Creates a token for the next reconnection. `used` is the one that the player has just come back with. */
  issue(participant: Participant, address: string, used: readonly string[]): string {
    const token = `${participant.id}.${randomBytes(TOKEN_BYTES).toString('base64url')}`;
    this.#owners.set(participant.id, {
      participant,
      tokens: [...used, token],
      address,
      absentMs: undefined,
      maxAbsenceMs: ABSENCE_MS,
    });
    return token;
  }

  /** The player has received the latest token, so no other is valid any more. */
  confirm({ id }: Participant): void {
    const owner = this.#owners.get(id);
    if (owner) owner.tokens = owner.tokens.slice(-1);
  }

  ownerOf(given: unknown): Participant | undefined {
    if (typeof given !== 'string') return undefined;
    const owner = this.#owners.get(Number.parseInt(given, 10));
    return owner?.tokens.some((token) => timingSafeEqual(token, given)) ? owner.participant : undefined;
  }

  forget({ id }: Participant): void {
    this.#owners.delete(id);
  }

  /** Where a player who is connected or awaited came from last. */
  addressOf({ id }: Participant): string {
    return this.#owners.get(id)?.address ?? '';
  }

  /**
   * The player has left or lost the connection. Of each address, only the latest are awaited: someone who connects again
   * and again could otherwise fill the world.
   */
  awaitReturn({ id }: Participant, maxPerAddress: number): void {
    const owner = this.#owners.get(id);
    if (!owner) return;
    owner.absentMs = 0;
    const absent = [...this.#owners.values()].filter(
      ({ address, absentMs }) => address === owner.address && absentMs !== undefined,
    );
    absent.sort((a, b) => (a.absentMs ?? 0) - (b.absentMs ?? 0));
    for (const other of absent.slice(maxPerAddress)) other.maxAbsenceMs = 0;
  }

  /** No absent player of this address is awaited any longer. */
  ban(banned: string): void {
    for (const owner of this.#owners.values()) if (owner.address === banned) owner.maxAbsenceMs = 0;
  }

  /** Call once a tick, with its length. Returns the players who are no longer awaited. */
  advance(tickMs: number): Participant[] {
    const gone: Participant[] = [];
    for (const owner of this.#owners.values()) {
      if (owner.absentMs === undefined) continue;
      owner.absentMs += tickMs;
      if (owner.absentMs >= owner.maxAbsenceMs) gone.push(owner.participant);
    }
    for (const participant of gone) this.forget(participant);
    return gone;
  }
}
