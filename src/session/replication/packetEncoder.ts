import type { EntityDelta, WirePacket } from './packets.ts';
import { packetNumbers } from './stateText.ts';

/** Consecutive deltas by id. Most recipients get the same ones, so a run is encoded once for all of them. */
interface Run {
  readonly deltas: readonly EntityDelta[];
  /** The deltas' JSON, comma-separated. */
  readonly bytes: Uint8Array;
}

/** Runs break at multiples of this id, so that they realign after a recipient skips an entity. */
const RUN_ID_SPAN = 16;

const utf8 = new TextEncoder();
const START = utf8.encode('{"upserts":[');
const COMMA = utf8.encode(',');

/** Serializes the packets of one tick. A longer-lived encoder would keep all the state that it has encoded in memory. */
export class PacketEncoder {
  readonly #texts = new Map<EntityDelta, string>();
  /** By the first delta. Several runs start with the same one, as everybody sees more of their own character. */
  readonly #runs = new Map<EntityDelta, Run[]>();

  /** Returns the packet's JSON as UTF-8, in pieces that other packets may share. */
  encode(packet: WirePacket): Uint8Array[] {
    const { upserts } = packet;
    const pieces: Uint8Array[] = [START];
    for (let at = 0; at < upserts.length; ) {
      const { deltas, bytes } = this.#runAt(upserts, at);
      if (at > 0) pieces.push(COMMA);
      pieces.push(bytes);
      at += deltas.length;
    }
    const rest = packetNumbers({ ...packet, upserts: undefined });
    pieces.push(utf8.encode(`],${rest.slice(1)}`));
    return pieces;
  }

  /** The run that starts at an index of the deltas, which are sorted by id. */
  #runAt(all: readonly EntityDelta[], start: number): Run {
    const first = all[start] as EntityDelta;
    const runs = this.#runs.get(first) ?? [];
    const known = runs.find(({ deltas }) => deltas.every((delta, index) => delta === all[start + index]));
    if (known) return known;
    const nextId = (Math.floor(first.id / RUN_ID_SPAN) + 1) * RUN_ID_SPAN;
    let end = start + 1;
    while (end < all.length && (all[end] as EntityDelta).id < nextId) end++;
    const deltas = all.slice(start, end);
    const run = { deltas, bytes: utf8.encode(deltas.map((delta) => this.#textOf(delta)).join()) };
    runs.push(run);
    this.#runs.set(first, runs);
    return run;
  }

  #textOf(delta: EntityDelta): string {
    let text = this.#texts.get(delta);
    if (text === undefined) {
      text = packetNumbers(delta);
      this.#texts.set(delta, text);
    }
    return text;
  }
}
