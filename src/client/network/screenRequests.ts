import { fieldsOf } from '#core/plainData.ts';
import type { WireMessage } from '#session/protocol/messages.ts';
import { checkedText } from './checkMessages.ts';

/** Longer than a resync takes. */
const MAX_WAIT_MS = 2000;
const MAX_WAITING = 32;

export interface ScreenRequest {
  readonly screen: string;
  readonly args: Readonly<Record<string, unknown>>;
}

interface WaitingRequest extends ScreenRequest {
  /** The network id of the body to search. */
  readonly bodyId: unknown;
  readonly receivedAt: number;
}

/**
 * A server's requests to open screens. They arrive before the snapshot with the characters that the mode has just created,
 * so they wait for the player's own one and for the body to search.
 */
export class ScreenRequests {
  readonly #entity: (id: unknown) => object | undefined;
  readonly #open: (request: ScreenRequest) => void;
  #waiting: readonly WaitingRequest[] = [];

  constructor(entity: (id: unknown) => object | undefined, open: (request: ScreenRequest) => void) {
    this.#entity = entity;
    this.#open = open;
  }

  add({ screen, args: given }: WireMessage, now: number): void {
    const { body: bodyId, ...args } = fieldsOf(given);
    const request = { screen: checkedText(screen), args, bodyId, receivedAt: now };
    this.#waiting = [...this.#waiting, request].slice(-MAX_WAITING);
  }

  /** Call after each snapshot, with the network id of the player's character. Keeps the order of the requests. */
  openDue(you: unknown, now: number): void {
    const isMissing = (id: unknown): boolean => id != null && !this.#entity(id);
    for (let [next] = this.#waiting; next; [next] = this.#waiting) {
      const { screen, args, bodyId, receivedAt } = next;
      const isWaiting = isMissing(you) || isMissing(bodyId);
      if (isWaiting && now - receivedAt < MAX_WAIT_MS) return;
      this.#waiting = this.#waiting.slice(1);
      const body = this.#entity(bodyId);
      // Without the body, the inventory would show the player's own things.
      if (screen === 'inventory' && isMissing(bodyId)) continue;
      this.#open({ screen, args: body ? { ...args, body } : args });
    }
  }

  clear(): void {
    this.#waiting = [];
  }
}
