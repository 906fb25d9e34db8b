/*
 * Carries voice over a WebSocket. The token goes out as soon as the socket opens, and nothing else
 * is sent until the relay answers with a ready message. Binary messages are voice frames; text
 * messages report readiness and speakers. Outgoing frames that can't leave promptly are dropped,
 * not queued.
 */
import {
  decodeVoiceFrame,
  encodeClientFrame,
  parseVoiceMessage,
  VOICE_BYTES,
  type VoiceFrame,
} from '#session/protocol/voiceFrames.ts';

/** With more than this waiting, speech is dropped instead of delayed. */
const MAX_BUFFERED_BYTES = 8000;

interface RelayListener {
  frame(frame: VoiceFrame): void;
  speaker(id: number, name: string): void;
  speakerLeft(id: number): void;
  closed(): void;
  failed(): void;
}

/** Only the path comes from the server, so the token can't be sent to another host. */
export function relayUrl(gameUrl: string, path: string): string {
  const url = new URL(gameUrl);
  url.pathname = path;
  url.search = '';
  return url.href;
}

/** The socket to the server's voice relay. */
export class RelayConnection {
  /** Whether the relay has accepted the token. */
  ready = false;
  readonly #socket: WebSocket;
  readonly #listener: RelayListener;

  constructor(url: string, token: string, listener: RelayListener) {
    const socket = new WebSocket(url);
    // The default is a Blob, which #receive couldn't decode synchronously.
    socket.binaryType = 'arraybuffer';
    socket.onopen = () => socket.send(JSON.stringify({ token }));
    socket.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) => this.#receive(data);
    socket.onerror = () => listener.failed();
    socket.onclose = () => {
      // Cleared before the listener is told, so it sees a connection that no longer sends.
      this.ready = false;
      listener.closed();
    };
    this.#socket = socket;
    this.#listener = listener;
  }

  get #canSend(): boolean {
    return this.ready && this.#socket.readyState === WebSocket.OPEN;
  }

  sendFrame(radio: boolean, pcm: ArrayBuffer): void {
    if (!this.#canSend || this.#socket.bufferedAmount > MAX_BUFFERED_BYTES || pcm.byteLength !== VOICE_BYTES)
      return;
    this.#socket.send(encodeClientFrame(radio, pcm));
  }

  selectChannel(id: string): void {
    if (this.#canSend) this.#socket.send(JSON.stringify({ t: 'channel', id }));
  }

  /** The listener isn't called afterwards. */
  close(): void {
    const socket = this.#socket;
    // Closing finishes later, and a late event would otherwise reach a listener that may already
    // use another connection.
    socket.onopen = socket.onmessage = socket.onerror = socket.onclose = null;
    socket.close();
  }

  #receive(data: string | ArrayBuffer): void {
    if (typeof data !== 'string') {
      const frame = decodeVoiceFrame(data);
      if (frame) this.#listener.frame(frame);
      return;
    }
    const { t, id, name } = parseVoiceMessage(data);
    // Handled before the id check, since this message needs no id.
    if (t === 'ready') this.ready = true;
    if (typeof id !== 'number' || !Number.isSafeInteger(id)) return;
    if (t === 'speakerLeft') this.#listener.speakerLeft(id);
    else if (t === 'speaker' && typeof name === 'string') this.#listener.speaker(id, name);
  }
}
