import { constants, inflateRawSync } from 'node:zlib';
import { LIMITS } from '#session/protocol/protocol.ts';

/** A message can refer to so many bytes of those before it. */
const WINDOW = 32 * 1024;
/** The longest text that a reference repeats. */
const MAX_REPEAT = 258;
/** The end of every message, which isn't sent: an empty block without its first three bits. */
export const TAIL = Buffer.from([0, 0, 0xff, 0xff]);

/** The first three bits of a block. */
const BLOCK = { stored: 0, fixedCodes: 2 };
const BLOCK_END = 256;

/** The numbers of 9 bits with their bits in reverse order, in which codes are written. */
const REVERSED = Uint16Array.from({ length: 512 }, (_, bits) =>
  Number.parseInt([...bits.toString(2).padStart(9, '0')].reverse().join(''), 2),
);

/**
 * Decompresses a client's messages. Most are inputs, of which a browser writes only what differs from the one before, with
 * the fixed codes. To read these here takes a fifth of the time that it takes to call zlib.
 */
export class Inflater {
  readonly #memory = Buffer.alloc(2 * WINDOW + LIMITS.clientMessage + MAX_REPEAT);
  #end = 0;

  /** Throws if the message is malformed or too large. */
  inflate(message: Buffer): Buffer {
    const memory = this.#memory;
    if (this.#end > 2 * WINDOW) {
      memory.copyWithin(0, this.#end - WINDOW, this.#end);
      this.#end = WINDOW;
    }
    const start = this.#end;
    const data = Buffer.concat([message, TAIL]);
    this.#end = inflateFixed(data, memory, start) ?? start + this.#inflateAny(data).copy(memory, start);
    return Buffer.from(memory.subarray(start, this.#end));
  }

  #inflateAny(data: Buffer): Buffer {
    return inflateRawSync(data, {
      finishFlush: constants.Z_SYNC_FLUSH,
      maxOutputLength: LIMITS.clientMessage,
      dictionary: this.#memory.subarray(Math.max(0, this.#end - WINDOW), this.#end),
    });
  }
}

/** Writes the text at `start`, and returns its end, or undefined if the message is of another kind. */
function inflateFixed(data: Buffer, memory: Buffer, start: number): number | undefined {
  let end = start;
  let position = 0;
  const peek = (count: number): number =>
    (data.readUInt32LE(position >> 3) >>> (position & 7)) & ((1 << count) - 1);
  const read = (count: number): number => {
    const bits = peek(count);
    position += count;
    return bits;
  };
  const readSymbol = (): number => {
    const code = REVERSED[peek(9)] as number;
    position += code < 96 ? 7 : code < 400 ? 8 : 9;
    if (code < 96) return BLOCK_END + (code >> 2);
    return code < 384 ? (code >> 1) - 48 : code < 400 ? (code >> 1) + 88 : code - 256;
  };
  /** Large numbers have codes for so many steps of each magnitude, and further bits for the place within a step. */
  const readNumber = (code: number, steps: number): number => {
    const bits = Math.max(0, Math.floor(code / steps) - 1);
    return (bits === 0 ? code : (steps + (code % steps)) << bits) + read(bits);
  };

  for (;;) {
    const block = read(3);
    if (block === BLOCK.stored && (position + 7) >> 3 === data.length - TAIL.length) return end;
    if (block !== BLOCK.fixedCodes) return undefined;
    for (let symbol = readSymbol(); symbol !== BLOCK_END; symbol = readSymbol()) {
      if (symbol < BLOCK_END) memory[end++] = symbol;
      else {
        const length = symbol === 285 ? MAX_REPEAT : 3 + readNumber(symbol - 257, 4);
        const distance = 1 + readNumber((REVERSED[read(5)] as number) >> 4, 2);
        if (symbol > 285 || distance > end) return undefined;
        for (const last = end + length; end < last; end++) memory[end] = memory[end - distance] as number;
      }
      if (end - start > LIMITS.clientMessage) return undefined;
    }
  }
}
