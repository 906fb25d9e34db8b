import { randomBytes } from 'node:crypto';
import { timingSafeEqual } from '#core/timingSafeEqual.ts';
import type { Participant } from '#game/world/participant.ts';

const TOKEN_BYTES = 24;
/** How long players may be gone: those who meet every evening go on with what they have built. */
const ABSENCE_MS = 24 * 60 * 60_000;

interface Owner {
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
  readonly #owners = new Map<Participant, Owner>();

  /** Creates a token for the next reconnection. `used` is the one that the player has just come back with. */
  issue(participant: Participant, address: string, used: readonly string[]): string {
    const token = randomBytes(TOKEN_BYTES).toString('base64url');
    this.#owners.set(participant, {
      tokens: [...used, token],
      address,
      absentMs: undefined,
      maxAbsenceMs: ABSENCE_MS,
    });
    return token;
  }

  /** The player has received the latest token, so no other is valid any more. */
  confirm(participant: Participant): void {
    const owner = this.#owners.get(participant);
    if (owner) owner.tokens = owner.tokens.slice(-1);
  }

  ownerOf(given: unknown): Participant | undefined {
    if (typeof given !== 'string') return undefined;
    const isGiven = (token: string): boolean => timingSafeEqual(token, given);
    return [...this.#owners].find(([, { tokens }]) => tokens.some(isGiven))?.[0];
  }

  forget(participant: Participant): void {
    this.#owners.delete(participant);
  }

  /** Where a player who is connected or awaited came from last. */
  addressOf(participant: Participant): string {
    return this.#owners.get(participant)?.address ?? '';
  }

  /** The player has left or lost the connection. */
  awaitReturn(participant: Participant): void {
    const owner = this.#owners.get(participant);
    if (owner) owner.absentMs = 0;
  }

  /** No absent player of this address is awaited any longer. */
  ban(banned: string): void {
    for (const owner of this.#owners.values()) if (owner.address === banned) owner.maxAbsenceMs = 0;
  }

  /**
   * Call once a tick, with its length. Returns the players who are no longer awaited. Of each address, only the latest are:
   * someone who connects again and again could otherwise fill the world.
   */
  advance(tickMs: number, maxPerAddress: number): Participant[] {
    const gone: Participant[] = [];
    const counts = new Map<string, number>();
    const absent = [...this.#owners].filter(([, { absentMs }]) => absentMs !== undefined);
    absent.sort(([, a], [, b]) => (a.absentMs ?? 0) - (b.absentMs ?? 0));
    for (const [participant, owner] of absent) {
      owner.absentMs = (owner.absentMs ?? 0) + tickMs;
      const count = (counts.get(owner.address) ?? 0) + 1;
      counts.set(owner.address, count);
      if (owner.absentMs < owner.maxAbsenceMs && count <= maxPerAddress) continue;
      this.#owners.delete(participant);
      gone.push(participant);
    }
    return gone;
  }
}
