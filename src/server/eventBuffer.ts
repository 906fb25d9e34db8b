import { encode } from '#session/protocol/codec.ts';
import type { WireEvent } from '#session/protocol/messages.ts';

/** Effects are dropped while this many events wait, which bounds a snapshot's size. */
const MAX_EVENTS = 1024;

interface Place {
  readonly x: number;
  readonly z: number;
}

/** Who receives an event: one character's player, those near a place, or with neither, everyone. */
export interface Audience {
  readonly only?: object;
  readonly near?: Place;
}

/** The events that some player has yet to receive. Each is encoded once, however many players receive it. */
export class EventBuffer {
  #events: { readonly text: string; readonly only: object | undefined; readonly near: Place | undefined }[] =
    [];

  /** How many have been dropped; an event's number is its index plus this. */
  #dropped = 0;

  /** The number of the next event. */
  get end(): number {
    return this.#dropped + this.#events.length;
  }

  add(event: WireEvent, { only, near }: Audience = {}): void {
    if (event.e === 'fx' && this.#events.length >= MAX_EVENTS) return;
    this.#events.push({ text: encode(event), only, near: near && { x: near.x, z: near.z } });
  }

  /** The JSON list of the events from number `first` on, for a player. A `range` of 0, or no origin, is unlimited. */
  textFor(first: number, character: object | undefined, origin: Place | undefined, range: number): string {
    const texts: string[] = [];
    for (const { text, only, near } of this.#events.slice(Math.max(0, first - this.#dropped))) {
      if (only && only !== character) continue;
      const distance =
        near && origin ? Math.max(Math.abs(near.x - origin.x), Math.abs(near.z - origin.z)) : 0;
      if (range === 0 || distance <= range) texts.push(text);
    }
    return `[${texts.join()}]`;
  }

  /** Drops the events before number `first`; by default all. */
  clear(first = this.end): void {
    this.#dropped += this.#events.splice(0, first - this.#dropped).length;
  }
}
