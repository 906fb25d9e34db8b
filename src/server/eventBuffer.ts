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

/** The events since the last snapshots. Each is encoded once, however many players receive it. */
export class EventBuffer {
  #events: { readonly text: string; readonly only: object | undefined; readonly near: Place | undefined }[] =
    [];

  add(event: WireEvent, { only, near }: Audience = {}): void {
    if (event.e === 'fx' && this.#events.length >= MAX_EVENTS) return;
    this.#events.push({ text: encode(event), only, near: near && { x: near.x, z: near.z } });
  }

  /** The events for a player, as JSON. A `range` of 0, or no origin, is unlimited. */
  textsFor(character: object | undefined, origin: Place | undefined, range: number): string[] {
    const texts: string[] = [];
    for (const { text, only, near } of this.#events) {
      if (only && only !== character) continue;
      const distance =
        near && origin ? Math.max(Math.abs(near.x - origin.x), Math.abs(near.z - origin.z)) : 0;
      if (range === 0 || distance <= range) texts.push(text);
    }
    return texts;
  }

  /** Moves the events to a new buffer. */
  take(): EventBuffer {
    const taken = new EventBuffer();
    taken.#events = this.#events;
    this.#events = [];
    return taken;
  }
}
