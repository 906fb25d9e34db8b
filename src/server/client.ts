import type { WebSocket } from 'ws';
import { RateLimit } from '#core/rateLimit.ts';
import { encode } from '#session/protocol/codec.ts';
import type { ServerMessage } from '#session/protocol/messages.ts';
import { CLOSE, CONNECTION_LOST_MS, LIMITS } from '#session/protocol/protocol.ts';
import type { PacketPart } from '#session/replication/trackedEntity.ts';
import { closeSocket } from './closeSocket.ts';

/** Some snapshots and statuses are skipped while the client's answers take so much longer than the quickest. */
const MAX_DELAY_MS = 200;
/** The quickest takes at most this, as by satellite. */
const MAX_ROUND_TRIP_MS = 700;
/**
 * About how many snapshots then go out in the time that an answer takes. The fewer, the less do they wait on a line that is
 * too slow for all.
 */
const SNAPSHOTS_PER_ANSWER = 6;
const MAX_BUFFERED_BYTES = 2 * 1024 * 1024;
/** A window reads nothing while it compiles its shaders for the first frame, which takes long on a slow computer. */
export const FIRST_FRAME_MS = 60_000;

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
  #phase: ClientPhase = 'open';
  #phaseMs = 0;
  /** Since the last answer, while answers are late. */
  #unansweredMs = 0;
  /** When each ping was sent that hasn't been answered, and the shortest time that an answer has taken. */
  readonly #pings: number[] = [];
  #roundTripMs = MAX_ROUND_TRIP_MS;

  constructor(socket: WebSocket, address: string) {
    this.#socket = socket;
    this.address = address;
    socket.on('close', (code) => this.#end(code === CLOSE.left ? 'Left' : 'Connection closed', code));
    socket.on('pong', () => {
      const sentAt = this.#pings.shift() ?? -Infinity;
      this.#roundTripMs = Math.min(this.#roundTripMs, performance.now() - sentAt);
      this.#unansweredMs = 0;
    });
    // Such as an oversized message; the socket closes itself.
    socket.on('error', ({ message }) => this.close(CLOSE.protocol, message));
  }

  get phase(): ClientPhase {
    return this.#phase;
  }

  /**
   * Whether to skip a snapshot. The server can't tell whether snapshots pile up on the way, or something else holds up the
   * answers. So the client goes on getting some: the later the answers, the fewer.
   */
  get isCongested(): boolean {
    const last = this.#pings.at(-1) ?? 0;
    return this.#isLate && performance.now() - last < (last - (this.#pings[0] ?? 0)) / SNAPSHOTS_PER_ANSWER;
  }

  get #isLate(): boolean {
    const [first = 0] = this.#pings;
    return (this.#pings.at(-1) ?? 0) - first > this.#roundTripMs + MAX_DELAY_MS;
  }

  advanceTo(phase: 'loading' | 'playing'): void {
    if (this.#phase === 'closed') return;
    this.#phase = phase;
    this.#phaseMs = 0;
  }

  send(message: ServerMessage): void {
    this.sendParts([encode(message)]);
  }

  /** Sends an encoded message. */
  sendParts(parts: readonly PacketPart[]): void {
    if (this.#phase === 'closed') return;
    const memory = Buffer.allocUnsafeSlow(parts.reduce((sum, part) => sum + maxSize(part), 0));
    let end = 0;
    for (const part of parts) end += write(part, memory, end);
    this.#socket.send(memory.subarray(0, end), { binary: false });
  }

  /** Asks for an answer to what has been sent so far. Browsers give it on their own. */
  ping(): void {
    this.#pings.push(performance.now());
    this.#socket.ping();
  }

  /** Closes the connection if a timeout has expired or the client doesn't read. Call once a tick, with its length. */
  enforceTimeouts(tickMs: number): void {
    this.silentMs += tickMs;
    this.#phaseMs += tickMs;
    this.#unansweredMs = this.#isLate ? this.#unansweredMs + tickMs : 0;
    const isStuck = this.#unansweredMs > CONNECTION_LOST_MS && this.#phaseMs > FIRST_FRAME_MS;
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
const maxSize = (part: PacketPart): number => (typeof part === 'string' ? 3 : 1) * part.length;

/** Returns the number of bytes. */
function write(part: PacketPart, memory: Buffer, start: number): number {
  if (typeof part === 'string') return memory.write(part, start);
  memory.set(part, start);
  return part.length;
}
