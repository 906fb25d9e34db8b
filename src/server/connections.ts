// The life of a game socket: open, "hello", messages, close.
import type { WebSocket } from 'ws';
import { decode } from '#session/protocol/codec.ts';
import type { WireMessage } from '#session/protocol/messages.ts';
import { CLOSE } from '#session/protocol/protocol.ts';
import { Client, type Corkable } from './client.ts';
import { admit } from './handshake.ts';
import { nameInLog } from './log.ts';
import { handleRequest } from './requests.ts';
import type { Player, ServerState } from './serverState.ts';

/** A window pings at least every 5 s. */
const HANGING_MS = 10_000;
/** The browser's own close code when its window is closed or reloaded. */
const WINDOW_GONE = 1001;
const MAX_DEPARTURES = 1000;

export function acceptConnection(
  server: ServerState,
  socket: WebSocket,
  stream: Corkable,
  address: string,
): void {
  const { clients, players, world, guard, config } = server;
  const client = new Client(socket, stream, address);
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
    if (!player) return;
    const { participant } = player;
    players.delete(participant);
    server.voice.leave(participant);
    const isPresent = world.participants.includes(participant);
    const isAwaited = mayReturn(code, isPresent);
    const depart = (): void => (isAwaited ? world.loseConnection(participant) : world.leave(participant));
    guard.run('The departure of a player', depart, undefined);
    // Who leaves to load the map has nothing in the world yet, but has given the password.
    const isLoading = isAwaited && !isPresent && config.password !== '';
    if (isLoading || world.absent.has(participant))
      server.reconnectTokens.awaitReturn(participant, isPresent && code === WINDOW_GONE);
    else server.reconnectTokens.forget(participant);
    if (!isPresent) return;
    server.log(`${nameInLog(participant)} left: ${reason}`);
    const { id, name } = participant;
    server.departures.unshift({ id, name, address });
    server.departures.splice(MAX_DEPARTURES);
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

/** Whether a player may come back to what is theirs after a connection that ended with this code. */
function mayReturn(code: number, isPresent: boolean): boolean {
  if (code === CLOSE.kicked || code === CLOSE.protocol) return false;
  // A window that needs the server's map leaves, and joins again once it has loaded it.
  return !isPresent || code !== CLOSE.left;
}

function tryDecode(data: unknown): WireMessage | undefined {
  try {
    return decode(data);
  } catch {
    return undefined;
  }
}
