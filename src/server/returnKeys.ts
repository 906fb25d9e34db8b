import { randomBytes } from 'node:crypto';
import { timingSafeEqual } from '#core/timingSafeEqual.ts';
import type { Participant } from '#game/world/participant.ts';

const KEY_BYTES = 24;
/** How long players may be gone after they lost their connection. */
const ABSENCE_MS = 5 * 60_000;

interface Owner {
  /** The latest, and until that has arrived, the one before. */
  keys: readonly string[];
  readonly address: string;
  /** Undefined while the player is connected. */
  absentMs: number | undefined;
}

/**
 * The secrets by which players come back after a lost connection: names are public, and addresses shared. Time is counted
 * in ticks, as for `Client`.
 */
export class ReturnKeys {
  readonly #owners = new Map<Participant, Owner>();

  /** Creates a key for the next return. `used` is the one that the player has just come back with. */
  issue(participant: Participant, address: string, used: readonly string[]): string {
    const key = randomBytes(KEY_BYTES).toString('base64url');
    this.#owners.set(participant, { keys: [...used, key], address, absentMs: undefined });
    return key;
  }

  /** The player has received the latest key, so no other is valid any more. */
  confirm(participant: Participant): void {
    const owner = this.#owners.get(participant);
    if (owner) owner.keys = owner.keys.slice(-1);
  }

  ownerOf(given: unknown): Participant | undefined {
    if (typeof given !== 'string') return undefined;
    const isGiven = (key: string): boolean => timingSafeEqual(key, given);
    return [...this.#owners].find(([, { keys }]) => keys.some(isGiven))?.[0];
  }

  forget(participant: Participant): void {
    this.#owners.delete(participant);
  }

  /**
   * The player has lost the connection. Of more than `limit` such players of one address, the first is given up: someone
   * who connects again and again could otherwise fill the world.
   */
  awaitReturn(participant: Participant, limit: number): void {
    const owner = this.#owners.get(participant);
    if (!owner) return;
    owner.absentMs = 0;
    const awaited = [...this.#owners.values()].filter(
      ({ address, absentMs }) => address === owner.address && absentMs !== undefined,
    );
    const [first] = awaited.sort((a, b) => (b.absentMs ?? 0) - (a.absentMs ?? 0));
    if (first && awaited.length > limit) first.absentMs = ABSENCE_MS;
  }

  /** Call once a tick, with its length. Returns the players who are no longer awaited. */
  advance(tickMs: number): Participant[] {
    const gone: Participant[] = [];
    for (const [participant, owner] of this.#owners) {
      if (owner.absentMs === undefined) continue;
      owner.absentMs += tickMs;
      if (owner.absentMs < ABSENCE_MS) continue;
      this.#owners.delete(participant);
      gone.push(participant);
    }
    return gone;
  }
}
