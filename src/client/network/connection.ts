import { packageDifferences } from '#content/packages/packageDifferences.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import { decode, encode } from '#session/protocol/codec.ts';
import type { ClientMessage, Hello, Welcome, WireMessage } from '#session/protocol/messages.ts';
import { CLOSE, LIMITS, PROTOCOL_VERSION } from '#session/protocol/protocol.ts';
import { checkedText } from './checkMessages.ts';

const COULD_NOT_CONNECT = "Couldn't connect to that server.";

export interface CloseInfo {
  readonly code: number;
  readonly reason: string;
  /** This side asked for it. */
  readonly expected: boolean;
}

/** The server has other packages than this window. */
export class ContentRefusal extends Error {
  /** Their digests, by their keys. */
  readonly packages: Readonly<Record<string, unknown>>;
  readonly map: string;
  /** Stands for the password in the next hello; empty if the server has none, or the hello had such a token. */
  readonly reconnectToken: string;

  constructor(sentence: string, { packages, map, reconnectToken }: WireMessage) {
    super(sentence);
    this.packages = fieldsOf(packages);
    this.map = checkedText(map);
    this.reconnectToken = checkedText(reconnectToken);
  }
}

function refusalOf(message: WireMessage): Error {
  const { reason, packages } = message;
  const sentence = checkedText(reason) || 'The server refused the connection';
  const differences = isRecord(packages) ? checkedText(packageDifferences(packages)) : '';
  return differences ? new ContentRefusal(`${sentence} ${differences}`, message) : new Error(sentence);
}

/** The game's WebSocket to a server. It is joined once, and never reopened. */
export class Connection {
  readonly url: string;
  socket: WebSocket | undefined;
  /** Set both in the turn in which `join` resolves; earlier messages are dropped. */
  onMessage: (message: WireMessage) => void = () => {};
  onClose: (info: CloseInfo) => void = () => {};
  closedByUs = false;
  /** How many characters have gone each way. */
  sent = 0;
  received = 0;

  constructor(url: string) {
    this.url = url;
  }

  get open(): boolean {
    return this.socket?.readyState === WebSocket.OPEN;
  }

  /** Resolves with the server's welcome, or rejects with a sentence for the player. */
  join({
    timeoutMs = LIMITS.helloTimeoutMs,
    ...hello
  }: Hello & { readonly timeoutMs?: number }): Promise<Welcome> {
    return new Promise((resolve, reject) => {
      let isSettled = false;
      const settle = (): void => {
        isSettled = true;
        clearTimeout(timer);
      };
      const refuse = (failure: Error): void => {
        if (isSettled) return;
        settle();
        this.socket?.close();
        reject(failure);
      };
      const fail = (sentence: string): void => refuse(new Error(sentence));
      const timer = setTimeout(
        fail,
        timeoutMs,
        "The server didn't answer. Check the address and that the server is running.",
      );
      try {
        this.socket = new WebSocket(this.url);
      } catch {
        fail("That address can't be reached from here.");
        return;
      }
      const { socket } = this;
      socket.onopen = () => this.send({ t: 'hello', protocol: PROTOCOL_VERSION, ...hello });
      socket.onerror = () => fail(COULD_NOT_CONNECT);
      socket.onclose = ({ code, reason: given }) => {
        const reason = checkedText(given);
        if (isSettled) this.onClose({ code, reason, expected: this.closedByUs });
        else fail((code === CLOSE.rejected && reason) || COULD_NOT_CONNECT);
      };
      socket.onmessage = ({ data }) => {
        const message = this.#decode(data);
        if (!message) return;
        if (isSettled) this.onMessage(message);
        else if (message.t === 'reject') refuse(refusalOf(message));
        else if (message.t === 'welcome') {
          settle();
          resolve(message as unknown as Welcome);
        }
      };
    });
  }

  /** Returns false if the socket isn't open. */
  send(message: ClientMessage): boolean {
    if (!this.open) return false;
    const text = encode(message);
    this.sent += text.length;
    this.socket?.send(text);
    return true;
  }

  close(reason = 'Left'): void {
    this.closedByUs = true;
    if (this.send({ t: 'leave' })) this.socket?.close(CLOSE.left, reason);
  }

  /** Gives up a connection that no longer answers. To the server, the player hasn't left. */
  drop(): void {
    this.closedByUs = true;
    this.socket?.close();
  }

  #decode(data: unknown): WireMessage | undefined {
    try {
      const message = decode(data);
      this.received += String(data).length;
      return message;
    } catch {
      return undefined;
    }
  }
}
