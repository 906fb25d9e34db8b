// The life of a game socket: open, "hello", messages, close.
import type { WebSocket } from 'ws';
import { decode } from '#session/protocol/codec.ts';
import type { WireMessage } from '#session/protocol/messages.ts';
import { CLOSE } from '#session/protocol/protocol.ts';
import { Client } from './client.ts';
import { admit } from './handshake.ts';
import { nameInLog } from './log.ts';
import { handleRequest } from './requests.ts';
import type { Player, ServerState } from './serverState.ts';

/** A window pings at least every 5 s. */
const HANGING_MS = 10_000;
const MAX_DEPARTURES = 1000;

export function acceptConnection(server: ServerState, socket: WebSocket, address: string): void {
  const { clients, guard, config } = server;
  const client = new Client(socket, address);
  const others = [...clients].filter((other) => other.address === address);
  if (others.length >= config.maxConnectionsPerAddress && !closeHanging(others)) {
    client.close(CLOSE.rejected, 'Too many connections from your address');
    server.log(`Refused ${address}: too many connections from this address`);
    return;
  }
  let player: Player | undefined;
  clients.add(client);
  client.onClose = (reason, code) => {
    clients.delete(client);
    if (player) depart(server, player, reason, code);
  };

  /** Control frames cost as much as messages. */
  function isWithinLimits(data: Buffer | string, now = performance.now()): boolean {
    const { messages, bytes } = client.limits;
    const isWithin = messages.take(now) && bytes.take(now, data.length);
    if (!isWithin) client.close(CLOSE.protocol, 'Too many messages');
    return isWithin;
  }

  function receive(message: WireMessage | undefined, now: number): void {
    if (!message) client.close(CLOSE.protocol, 'Malformed message');
    else if (player) handleRequest(server, player, message, now);
    else if (message.t === 'hello') player = admit(server, client, message);
    else client.close(CLOSE.protocol, 'Expected hello');
  }

  for (const frame of ['ping', 'pong']) socket.on(frame, (data) => isWithinLimits(data));
  socket.on('message', (data: Buffer | string, isBinary) => {
    const now = performance.now();
    if (client.phase === 'closed' || !isWithinLimits(data, now)) return;
    client.silentMs = 0;
    guard.run('A message', () => receive(isBinary ? undefined : tryDecode(data), now), undefined);
  });
}

/** Players could otherwise not come back while their old connections hang. Returns whether there was one. */
function closeHanging(clients: readonly Client[]): boolean {
  const [longest] = clients
    .filter(({ phase, silentMs }) => phase === 'playing' && silentMs > HANGING_MS)
    .sort((a, b) => b.silentMs - a.silentMs);
  longest?.close(CLOSE.timeout, 'Timed out');
  return longest !== undefined;
}

/**
 * Takes a player out of the world, and waits for their return unless they are sent away: also whoever goes to bed may have
 * built half of the house in which the others still live.
 */
function depart(server: ServerState, { client, participant }: Player, reason: string, code: number): void {
  const { players, voice, world, guard, config, reconnectTokens, departures } = server;
  players.delete(participant);
  voice.leave(participant);
  const isPresent = world.participants.includes(participant);
  const isFinal = code === CLOSE.kicked || code === CLOSE.protocol;
  const remove = (): void =>
    isFinal ? world.leave(participant) : world.loseConnection(participant, code === CLOSE.left);
  guard.run('The departure of a player', remove, undefined);
  // A window that needs the server's map leaves, and joins again once it has loaded it. It has given the password.
  const isLoading = !isPresent && !isFinal && config.password !== '';
  if (isLoading || world.absent.has(participant))
    reconnectTokens.awaitReturn(participant, config.maxConnectionsPerAddress);
  else reconnectTokens.forget(participant);
  if (!isPresent) return;
  server.log(`${nameInLog(participant)} left: ${reason}`);
  const { id, name } = participant;
  departures.unshift({ id, name, address: client.address });
  departures.splice(MAX_DEPARTURES);
}

function tryDecode(data: unknown): WireMessage | undefined {
  try {
    return decode(data);
  } catch {
    return undefined;
  }
}
