import type { EntityChange } from './entityChange.ts';
import type { SnapshotPacket } from './packets.ts';
import { packetNumbers } from './stateText.ts';

/** Consecutive changes by id. Most recipients get the same ones, so a run is encoded once for all of them. */
interface Run {
  readonly changes: readonly EntityChange[];
  /** The changes' JSON, comma-separated. */
  readonly bytes: Uint8Array;
}

/** Runs break at multiples of this id, so that they realign after a recipient skips an entity. */
const RUN_ID_SPAN = 16;

const utf8 = new TextEncoder();
const START = utf8.encode('{"upserts":[');
const COMMA = utf8.encode(',');

/** Serializes the packets of one tick. A longer-lived encoder would keep all the state that it has encoded in memory. */
export class PacketEncoder {
  /** By the first change. Several runs start with the same one, as everybody sees more of their own character. */
  readonly #runs = new Map<EntityChange, Run[]>();

  /** Returns the packet's JSON as UTF-8, in pieces that other packets may share. */
  encode({ upserts, ...head }: SnapshotPacket<EntityChange>): Uint8Array[] {
    const pieces: Uint8Array[] = [START];
    for (let at = 0; at < upserts.length; ) {
      const { changes, bytes } = this.#runAt(upserts, at);
      if (at > 0) pieces.push(COMMA);
      pieces.push(bytes);
      at += changes.length;
    }
    pieces.push(utf8.encode(`],${packetNumbers(head).slice(1)}`));
    return pieces;
  }

  /** The run that starts at an index of the changes, which are sorted by id. */
  #runAt(changes: readonly EntityChange[], start: number): Run {
    const first = changes[start] as EntityChange;
    const runs = this.#runs.get(first) ?? [];
    const known = runs.find((run) => run.changes.every((change, index) => change === changes[start + index]));
    if (known) return known;
    const nextId = (Math.floor(first.id / RUN_ID_SPAN) + 1) * RUN_ID_SPAN;
    let end = start + 1;
    while (end < changes.length && (changes[end] as EntityChange).id < nextId) end++;
    const own = changes.slice(start, end);
    const run = { changes: own, bytes: utf8.encode(own.map(({ text }) => text).join()) };
    runs.push(run);
    this.#runs.set(first, runs);
    return run;
  }
}
