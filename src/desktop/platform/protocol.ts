// Speaks the browser's DevTools protocol over the pipe that its process was started with: messages are JSON texts,
// each ended by a NUL character.
import type { Readable, Writable } from 'node:stream';

export type Values = Readonly<Record<string, unknown>>;

interface Waiting {
  readonly method: string;
  readonly answered: (result: Values) => void;
  readonly failed: (error: Error) => void;
}

interface Message {
  readonly id?: number;
  readonly method?: string;
  readonly params?: Values;
  readonly sessionId?: string;
  readonly result?: Values;
  readonly error?: { readonly message: string };
}

/** One conversation inside the connection: the browser itself, or one page. */
export interface Session {
  send(method: string, params?: Values): Promise<Values>;
  on(method: string, heard: (params: Values) => void): void;
}

export class Connection implements Session {
  #lastId = 0;
  #rest: string[] = [];
  readonly #waiting = new Map<number, Waiting>();
  /** Session id ("" for the browser itself) and method → listeners. */
  readonly #listeners = new Map<string, ((params: Values) => void)[]>();
  readonly #output: Writable;
  #closed = false;

  constructor(output: Writable, input: Readable) {
    this.#output = output;
    // A browser that went away shows as the closed input; writing to it is no failure of its own.
    output.on('error', () => this.close());
    input.setEncoding('utf8');
    input.on('data', (text: string) => this.#read(text));
    input.on('close', () => this.close());
  }

  send(method: string, params: Values = {}): Promise<Values> {
    return this.#send(method, params, undefined);
  }

  on(method: string, heard: (params: Values) => void): void {
    this.#listen('', method, heard);
  }

  session(sessionId: string): Session {
    return {
      send: (method, params = {}) => this.#send(method, params, sessionId),
      on: (method, heard) => this.#listen(sessionId, method, heard),
    };
  }

  /** Forgets the listeners of a page that is gone. */
  forget(sessionId: string): void {
    for (const key of this.#listeners.keys())
      if (key.startsWith(`${sessionId} `)) this.#listeners.delete(key);
  }

  close(): void {
    this.#closed = true;
    for (const { method, failed } of this.#waiting.values())
      failed(new Error(`${method}: the browser ended`));
    this.#waiting.clear();
  }

  #send(method: string, params: Values, sessionId: string | undefined): Promise<Values> {
    if (this.#closed) return Promise.reject(new Error(`${method}: the browser ended`));
    return new Promise((answered, failed) => {
      const id = ++this.#lastId;
      this.#waiting.set(id, { method, answered, failed });
      this.#output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  #listen(sessionId: string, method: string, heard: (params: Values) => void): void {
    const key = `${sessionId} ${method}`;
    const listeners = this.#listeners.get(key);
    if (listeners) listeners.push(heard);
    else this.#listeners.set(key, [heard]);
  }

  #read(text: string): void {
    // A long message comes in many pieces; they are joined once, at its end.
    let start = 0;
    for (let end = text.indexOf('\0'); end >= 0; end = text.indexOf('\0', start)) {
      this.#rest.push(text.slice(start, end));
      start = end + 1;
      const message = this.#rest.join('');
      this.#rest = [];
      this.#receive(JSON.parse(message) as Message);
    }
    if (start < text.length) this.#rest.push(text.slice(start));
  }

  #receive({ id, method, params = {}, sessionId = '', result = {}, error }: Message): void {
    if (id === undefined) {
      for (const heard of this.#listeners.get(`${sessionId} ${method}`) ?? []) heard(params);
      return;
    }
    const waiting = this.#waiting.get(id);
    this.#waiting.delete(id);
    if (error) waiting?.failed(new Error(`${waiting.method}: ${error.message}`));
    else waiting?.answered(result);
  }
}
