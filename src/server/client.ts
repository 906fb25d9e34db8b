import type { Duplex } from 'node:stream';
import type { WebSocket } from 'ws';
import { RateLimit } from '#core/rateLimit.ts';
import { encode } from '#session/protocol/codec.ts';
import type { ServerMessage } from '#session/protocol/messages.ts';
import { CLOSE, LIMITS } from '#session/protocol/protocol.ts';
import type { PacketPart } from '#session/replication/trackedEntity.ts';
import { closeSocket } from './closeSocket.ts';

/** While more than this waits to be sent, snapshots and statuses are skipped. */
const CONGESTED_BYTES = 64 * 1024;
const MAX_BUFFERED_BYTES = 2 * 1024 * 1024;
const MAX_CONGESTED_MS = 15_000;
/** A window reads nothing while it compiles its shaders for the first frame, which takes long on a slow computer. */
export const FIRST_FRAME_MS = 60_000;

/** Messages are encoded in this memory. To allocate some for each would take several times as long as sending them. */
let scratch = Buffer.allocUnsafeSlow(256 * 1024);

/** An encoded message: text in parts, or what a `PacketCompressor` made of it. */
export type Message = readonly PacketPart[] | Buffer;

/** A stream that can collect writes. */
export type Corkable = Pick<Duplex, 'cork' | 'uncork'>;

type ClientPhase = 'open' | 'loading' | 'playing' | 'closed';

/**
 * One game socket: its phase, rate limits, timeouts and backpressure. Timeouts are counted in ticks, so that a server
 * that hung for a minute doesn't take its own pause for the players' silence.
 */
export class Client {
  readonly address: string;
  /** Exceeding `messages` or `bytes` closes the connection; the others only drop the message. */
  readonly limits = {
    messages: new RateLimit(1000, 200),
    // A player sends 25 KiB/s. Parsing a large message can take a hundred times as long as parsing an input.
    bytes: new RateLimit(256 * 1024, 128 * 1024),
    inputs: new RateLimit(LIMITS.inputsPerSecond, LIMITS.inputsPerSecond),
    commands: new RateLimit(LIMITS.commandsPerSecond, LIMITS.commandsPerSecond),
    resyncs: new RateLimit(2, 2),
    inventory: new RateLimit(40, 20),
  };
  /** Since the last message. */
  silentMs = 0;
  /** Called once, when either side closes the connection. */
  onClose: (reason: string, code: number) => void = () => {};
  readonly #socket: WebSocket;
  readonly #stream: Corkable;
  #phase: ClientPhase = 'open';
  #phaseMs = 0;
  #congestedMs = 0;

  /** `stream` is the socket's TCP connection. */
  constructor(socket: WebSocket, stream: Corkable, address: string) {
    this.#socket = socket;
    this.#stream = stream;
    this.address = address;
    socket.on('close', (code) => this.#end(code === CLOSE.left ? 'Left' : 'Connection closed', code));
    // Such as an oversized message; the socket closes itself.
    socket.on('error', ({ message }) => this.close(CLOSE.protocol, message));
  }

  get phase(): ClientPhase {
    return this.#phase;
  }

  /** Whether the client takes compressed messages. */
  get isCompressing(): boolean {
    return this.#socket.extensions !== '';
  }

  get isCongested(): boolean {
    return this.#socket.bufferedAmount > CONGESTED_BYTES;
  }

  advanceTo(phase: 'loading' | 'playing'): void {
    if (this.#phase === 'closed') return;
    this.#phase = phase;
    this.#phaseMs = 0;
  }

  send(message: ServerMessage): void {
    this.sendText(encode(message));
  }

  sendText(text: string): void {
    this.sendAll([[text]]);
  }

  /** Sends several messages in one write. */
  sendAll(messages: readonly Message[]): void {
    if (this.#phase === 'closed' || messages.length === 0) return;
    const socket = this.#socket;
    const size = messages.reduce((sum, message) => sum + maxSize(message), 0);
    if (size > scratch.length) scratch = Buffer.allocUnsafeSlow(2 * size);
    const memory = socket.bufferedAmount > 0 ? Buffer.allocUnsafeSlow(size) : scratch;
    let end = 0;
    this.#stream.cork();
    for (const message of messages) {
      if (Buffer.isBuffer(message)) {
        socket.send(message, { binary: false, compress: true });
        continue;
      }
      const start = end;
      for (const part of message) end += write(part, memory, end);
      socket.send(memory.subarray(start, end), { binary: false, compress: false });
    }
    this.#stream.uncork();
    // Usually the system has copied everything. Otherwise the rest waits in this memory.
    if (memory === scratch && socket.bufferedAmount > 0) scratch = Buffer.allocUnsafeSlow(scratch.length);
  }

  /** Closes the connection if a timeout has expired or the client doesn't read. Call once a tick, with its length. */
  enforceTimeouts(tickMs: number): void {
    this.silentMs += tickMs;
    this.#phaseMs += tickMs;
    this.#congestedMs = this.isCongested ? this.#congestedMs + tickMs : 0;
    const isStuck = this.#congestedMs > MAX_CONGESTED_MS && this.#phaseMs > FIRST_FRAME_MS;
    if (isStuck || this.#socket.bufferedAmount > MAX_BUFFERED_BYTES) {
      this.close(CLOSE.timeout, 'The connection is too slow');
    } else if (this.#phase === 'open' && this.#phaseMs > LIMITS.helloTimeoutMs) {
      this.close(CLOSE.timeout, 'No hello in time');
    } else if (this.#phase === 'loading' && this.#phaseMs > LIMITS.loadTimeoutMs) {
      this.close(CLOSE.timeout, 'Loading took too long');
    } else if (this.#phase === 'playing' && this.silentMs > LIMITS.idleTimeoutMs) {
      this.close(CLOSE.timeout, 'Timed out');
    }
  }

  /** The player is gone at once; the socket is cut if the peer doesn't confirm. */
  close(code: number, reason: string): void {
    if (this.#phase === 'closed') return;
    closeSocket(this.#socket, code, reason);
    this.#end(reason, code);
  }

  #end(reason: string, code: number): void {
    if (this.#phase === 'closed') return;
    this.#phase = 'closed';
    this.onClose(reason, code);
  }
}

/** A UTF-16 unit takes at most three bytes. */
const maxSize = (message: Message): number =>
  Buffer.isBuffer(message)
    ? 0
    : message.reduce((sum, part) => sum + (typeof part === 'string' ? 3 : 1) * part.length, 0);

/** Returns the number of bytes. */
function write(part: PacketPart, memory: Buffer, start: number): number {
  if (typeof part === 'string') return memory.write(part, start);
  memory.set(part, start);
  return part.length;
}
