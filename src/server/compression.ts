// Compression of the messages (the WebSocket extension permessage-deflate), for hosts whose upload is scarce.
import { constants, deflateRawSync, inflateRawSync } from 'node:zlib';
import * as ws from 'ws';
import { LIMITS } from '#session/protocol/protocol.ts';
import type { PacketPart } from '#session/replication/trackedEntity.ts';

/** Ends with an empty block, so that more data can follow. */
const FLUSH = { finishFlush: constants.Z_SYNC_FLUSH };
/** Uses little memory, which has to be cleared for each run. */
const FAST = { ...FLUSH, level: 1, windowBits: 12, memLevel: 5 };
/** The end of that block. A message is sent without it. */
const TAIL = Buffer.from([0, 0, 0xff, 0xff]);
/** The mean number of parts in a run. */
const RUN_LENGTH = 8;

/** The head of a packet, and the first entity, which has no comma in front. */
const OWN_PARTS = 2;

/** Consecutive parts of a packet, compressed. */
interface Run {
  readonly parts: readonly PacketPart[];
  readonly bytes: Buffer;
}

/** What `ws` is to send as it is. */
const compressed = new WeakSet<Uint8Array>();

/**
 * Compresses the packets of one tick. Runs that several packets have in common are compressed once. They can be joined
 * because no run refers to an earlier one.
 */
export class PacketCompressor {
  /** By the first part. */
  readonly #runs = new Map<PacketPart, Run[]>();

  /** Returns a message for `Client`. Its first `OWN_PARTS` are the recipient's own. */
  compress(parts: readonly PacketPart[]): Buffer {
    const pieces = [deflateParts(parts.slice(0, OWN_PARTS))];
    for (let start = OWN_PARTS; start < parts.length; ) {
      const run = this.#runAt(parts, start);
      pieces.push(run.bytes);
      start += run.parts.length;
    }
    const message = Buffer.concat(pieces).subarray(0, -TAIL.length);
    compressed.add(message);
    return message;
  }

  #runAt(all: readonly PacketPart[], start: number): Run {
    const first = all[start] as PacketPart;
    const runs = this.#runs.get(first) ?? [];
    const known = runs.find(({ parts }) => parts.every((part, index) => part === all[start + index]));
    if (known) return known;
    // The text itself tells where runs end, so that those of two packets line up again after a difference.
    let end = start + 1;
    while (end < all.length && (all[end - 1] as PacketPart).length % RUN_LENGTH !== 0) end++;
    const parts = all.slice(start, end);
    const run = { parts, bytes: deflateParts(parts) };
    runs.push(run);
    this.#runs.set(first, runs);
    return run;
  }
}

const deflateParts = (parts: readonly PacketPart[]): Buffer =>
  deflateRawSync(
    Buffer.concat(parts.map((part) => (typeof part === 'string' ? Buffer.from(part) : part))),
    FAST,
  );

type Callback = (error: Error | null, data?: Uint8Array) => void;
type Transform = (data: Buffer, isLast: boolean, callback: Callback) => void;

/** The extension as `ws` implements it. Its type declarations lack this class. */
const { prototype: extension } = (
  ws as unknown as {
    readonly PerMessageDeflate: { readonly prototype: { compress: Transform; decompress: Transform } };
  }
).PerMessageDeflate;
const { compress } = extension;
const fragments = new WeakMap<object, Buffer[]>();

/**
 * Lets `ws` send what a `PacketCompressor` has made, and read messages at once. Otherwise each would take a detour through
 * the thread pool, which costs ten times as much.
 */
export function enableCompression(): object {
  extension.compress = function (data, isLast, callback) {
    if (compressed.has(data)) callback(null, data);
    else compress.call(this, data, isLast, callback);
  };
  extension.decompress = function (data, isLast, callback) {
    const message = [...(fragments.get(this) ?? []), data];
    fragments.set(this, isLast ? [] : message);
    // `ws` expects the answer after it has returned.
    queueMicrotask(() => {
      try {
        const options = { ...FLUSH, chunkSize: 1024, maxOutputLength: LIMITS.clientMessage };
        callback(null, isLast ? inflateRawSync(Buffer.concat([...message, TAIL]), options) : Buffer.alloc(0));
      } catch (failure) {
        callback(failure as Error);
      }
    });
  };
  return { serverNoContextTakeover: true, clientNoContextTakeover: true, threshold: 0 };
}
