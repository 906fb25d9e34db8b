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

export function acceptConnection(
  server: ServerState,
  socket: WebSocket,
  stream: Corkable,
  address: string,
): void {
  const { clients, players, world, guard, config } = server;
  const client = new Client(socket, stream, address);
  if ([...clients].filter((other) => other.address === address).length >= config.maxConnectionsPerAddress) {
    client.close(CLOSE.rejected, 'Too many connections from your address');
    server.log(`Refused ${address}: too many connections from this address`);
    return;
  }
  let player: Player | undefined;
  clients.add(client);
  client.onClose = (reason) => {
    clients.delete(client);
    if (!player) return;
    const { participant } = player;
    players.delete(participant);
    server.voice.leave(participant);
    if (!world.participants.includes(participant)) return;
    guard.run('The departure of a player', () => world.leave(participant), undefined);
    server.log(`${nameInLog(participant)} left: ${reason}`);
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

function tryDecode(data: unknown): WireMessage | undefined {
  try {
    return decode(data);
  } catch {
    return undefined;
  }
}
