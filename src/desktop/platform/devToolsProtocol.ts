// Chrome DevTools Protocol (CDP) client over the browser's debugging pipe. Messages are NUL-terminated JSON.
import type { Readable, Writable } from 'node:stream';

export type CdpObject = Readonly<Record<string, unknown>>;

interface PendingCommand {
  readonly method: string;
  readonly resolve: (result: CdpObject) => void;
  readonly reject: (error: Error) => void;
}

interface Message {
  readonly id?: number;
  readonly method?: string;
  readonly params?: CdpObject;
  readonly sessionId?: string;
  readonly result?: CdpObject;
  readonly error?: { readonly message: string };
}

/** A CDP session: the browser itself, or one page. */
export interface Session {
  send(method: string, params?: CdpObject): Promise<CdpObject>;
  on(method: string, listener: (params: CdpObject) => void): void;
}

export class Connection implements Session {
  #lastId = 0;
  #rest: string[] = [];
  readonly #waiting = new Map<number, PendingCommand>();
  /** Session id ("" for the browser itself) and method → listeners. */
  readonly #listeners = new Map<string, ((params: CdpObject) => void)[]>();
  readonly #output: Writable;
  #closed = false;

  constructor(output: Writable, input: Readable) {
    this.#output = output;
    // A write error means that the browser has exited.
    output.on('error', () => this.close());
    input.setEncoding('utf8');
    input.on('data', (text: string) => this.#read(text));
    input.on('close', () => this.close());
  }

  send(method: string, params: CdpObject = {}): Promise<CdpObject> {
    return this.#send(method, params, undefined);
  }

  on(method: string, listener: (params: CdpObject) => void): void {
    this.#listen('', method, listener);
  }

  session(sessionId: string): Session {
    return {
      send: (method, params = {}) => this.#send(method, params, sessionId),
      on: (method, listener) => this.#listen(sessionId, method, listener),
    };
  }

  /** Removes the listeners of a detached session. */
  removeSessionListeners(sessionId: string): void {
    for (const key of this.#listeners.keys())
      if (key.startsWith(`${sessionId} `)) this.#listeners.delete(key);
  }

  close(): void {
    this.#closed = true;
    for (const { method, reject } of this.#waiting.values())
      reject(new Error(`${method}: the browser ended`));
    this.#waiting.clear();
  }

  #send(method: string, params: CdpObject, sessionId: string | undefined): Promise<CdpObject> {
    if (this.#closed) return Promise.reject(new Error(`${method}: the browser ended`));
    return new Promise((resolve, reject) => {
      const id = ++this.#lastId;
      this.#waiting.set(id, { method, resolve, reject });
      this.#output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  #listen(sessionId: string, method: string, listener: (params: CdpObject) => void): void {
    const key = `${sessionId} ${method}`;
    const listeners = this.#listeners.get(key);
    if (listeners) listeners.push(listener);
    else this.#listeners.set(key, [listener]);
  }

  #read(text: string): void {
    // A long message arrives in many chunks; they are joined once, at its terminator.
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
      for (const listener of this.#listeners.get(`${sessionId} ${method}`) ?? []) listener(params);
      return;
    }
    const waiting = this.#waiting.get(id);
    this.#waiting.delete(id);
    if (error) waiting?.reject(new Error(`${waiting.method}: ${error.message}`));
    else waiting?.resolve(result);
  }
}
