import { randomBytes } from 'node:crypto';
import type { WebSocket } from 'ws';
import { RateLimit } from '#core/rateLimit.ts';
import { timingSafeEqual } from '#core/timingSafeEqual.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import { voicePolicyOf } from '#game/services/interface/voice.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import type { Welcome } from '#session/protocol/messages.ts';
import { CLOSE } from '#session/protocol/protocol.ts';
import {
  CLIENT_FRAME_BYTES,
  encodeVoiceFrame,
  parseVoiceMessage,
  type RelayMessage,
} from '#session/protocol/voiceFrames.ts';
import { type VoicePolicy, voicePosition } from '#session/voice/voicePolicy.ts';
import { FIRST_FRAME_MS } from './client.ts';
import { closeSocket } from './closeSocket.ts';
import type { ServerConfig } from './serverConfig.ts';

export const VOICE_PATH = '/voice';
const TOKEN_BYTES = 24;
/** A talking client sends 50 frames per second, in bursts on a bad line. The excess is dropped. */
const FRAMES = { burst: 30, perSecond: 60 };
/** More messages than this close the socket. */
const MESSAGES = { burst: 500, perSecond: 200 };
/** A listener with more than this waiting misses frames. */
const MAX_BUFFERED_BYTES = 16 * 1024;

/** While nobody talks, nothing else is sent, and proxies close connections that are silent for a minute. */
const KEEPALIVE_MS = 20_000;

interface Peer {
  readonly socket: WebSocket;
  readonly address: string;
  readonly messages: RateLimit;
  readonly frames: RateLimit;
  readonly loginTimer: NodeJS.Timeout;
  readonly keepalive: NodeJS.Timeout;
  /** Set once it has sent its token. */
  participant: Participant | undefined;
  /** The ids of the speakers whose names it has been sent. */
  readonly introduced: Set<number>;
}

type RelayConfig = Pick<ServerConfig, 'voiceEnabled' | 'maxConnectionsPerAddress'>;

const send = ({ socket }: Peer, message: RelayMessage): void => socket.send(JSON.stringify(message));

/** Forwards each player's speech to those who hear it under the round's voice policy. */
export class VoiceRelay {
  readonly #world: World;
  readonly #config: RelayConfig;
  readonly #peers = new Set<Peer>();
  /** A token opens one socket, so a copy can neither listen in nor displace its owner. */
  readonly #unusedTokens = new Map<Participant, string>();

  constructor(world: World, config: RelayConfig) {
    this.#world = world;
    this.#config = config;
  }

  /** The `voice` member of a player's welcome. */
  offer(participant: Participant): Welcome['voice'] {
    if (!this.#config.voiceEnabled) return undefined;
    const token = randomBytes(TOKEN_BYTES).toString('base64url');
    this.#unusedTokens.set(participant, token);
    return { enabled: true, path: VOICE_PATH, token };
  }

  accept(socket: WebSocket, address: string): void {
    const { voiceEnabled, maxConnectionsPerAddress } = this.#config;
    const isCrowded =
      [...this.#peers].filter((other) => other.address === address).length >= maxConnectionsPerAddress;
    const peer: Peer = {
      socket,
      address,
      messages: new RateLimit(MESSAGES.burst, MESSAGES.perSecond),
      frames: new RateLimit(FRAMES.burst, FRAMES.perSecond),
      loginTimer: setTimeout(() => this.#drop(peer, CLOSE.timeout, 'No token in time'), FIRST_FRAME_MS),
      keepalive: setInterval(() => socket.ping(), KEEPALIVE_MS),
      participant: undefined,
      introduced: new Set(),
    };
    this.#peers.add(peer);
    socket.on('close', () => this.#removePeer(peer));
    socket.on('error', () => this.#drop(peer, CLOSE.protocol, 'Malformed message'));
    socket.on('message', (data, isBinary) => {
      if (!this.#peers.has(peer)) return;
      this.#world.guard.run(
        'A voice message',
        () => this.#receive(peer, data as Buffer, isBinary),
        undefined,
      );
    });
    if (!voiceEnabled) this.#drop(peer, CLOSE.rejected, 'Voice is disabled');
    else if (isCrowded) this.#drop(peer, CLOSE.rejected, 'Too many connections from your address');
  }

  /** Ends the voice of a player who has left the game. */
  leave(participant: Participant): void {
    this.#unusedTokens.delete(participant);
    for (const peer of this.#peers) {
      peer.introduced.delete(participant.id);
      if (peer.participant === participant) this.#drop(peer, CLOSE.left, 'Left');
      else if (peer.participant) send(peer, { t: 'speakerLeft', id: participant.id });
    }
  }

  close(): void {
    for (const peer of this.#peers) this.#drop(peer, CLOSE.shutdown, 'The server is shutting down');
  }

  get #policy(): VoicePolicy | undefined {
    const { mode } = this.#world;
    return mode instanceof GameMode ? voicePolicyOf(mode) : undefined;
  }

  #receive(peer: Peer, data: Buffer, isBinary: boolean): void {
    const { participant } = peer;
    const now = performance.now();
    if (!peer.messages.take(now)) this.#drop(peer, CLOSE.protocol, 'Too many messages');
    // No text needs more than a voice frame, and parsing nested lists takes time.
    else if (data.length > CLIENT_FRAME_BYTES) this.#drop(peer, CLOSE.protocol, 'Message too large');
    else if (!participant) this.#logIn(peer, isBinary ? undefined : parseVoiceMessage(String(data)).token);
    else if (!isBinary) this.#selectChannel(participant, parseVoiceMessage(String(data)));
    else if (data.length !== CLIENT_FRAME_BYTES || data.readUInt8(0) > 1)
      this.#drop(peer, CLOSE.protocol, 'Malformed voice frame');
    else if (peer.frames.take(now)) this.#forward(participant, data.readUInt8(0) === 1, data.subarray(1));
  }

  #logIn(peer: Peer, given: unknown): void {
    const [owner] =
      [...this.#unusedTokens].find(
        ([, token]) => typeof given === 'string' && timingSafeEqual(token, given),
      ) ?? [];
    if (!owner) {
      this.#drop(peer, CLOSE.rejected, 'Invalid voice token');
      return;
    }
    this.#unusedTokens.delete(owner);
    clearTimeout(peer.loginTimer);
    peer.participant = owner;
    send(peer, { t: 'ready' });
  }

  #selectChannel({ character }: Participant, { t, id }: Readonly<Record<string, unknown>>): void {
    const policy = this.#policy;
    if (t !== 'channel' || !character || !policy) return;
    const channel = policy.channels(character).find((available) => available.id === id);
    if (channel) policy.select(character, channel.id);
  }

  #forward({ id, name, character }: Participant, radio: boolean, pcm: Uint8Array): void {
    const policy = this.#policy;
    if (!character || !policy) return;
    const position = voicePosition(character).toArray();
    for (const listener of this.#peers) {
      const route = policy.route(character, listener.participant?.character, radio);
      if (!route || listener.socket.bufferedAmount > MAX_BUFFERED_BYTES) continue;
      if (!listener.introduced.has(id)) send(listener, { t: 'speaker', id, name });
      listener.introduced.add(id);
      listener.socket.send(encodeVoiceFrame(id, radio, route.gain, position, pcm));
    }
  }

  #drop(peer: Peer, code: number, reason: string): void {
    if (this.#removePeer(peer)) closeSocket(peer.socket, code, reason);
  }

  #removePeer(peer: Peer): boolean {
    clearTimeout(peer.loginTimer);
    clearInterval(peer.keepalive);
    return this.#peers.delete(peer);
  }
}
