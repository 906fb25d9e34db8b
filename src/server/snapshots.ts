import { PacketEncoder } from '#session/replication/packetEncoder.ts';
import { type Player, readyPlayers, type ServerState } from './serverState.ts';

const END = Buffer.from('}');

/** Sends these players the changes since their last packet. A congested client is skipped, and catches up later. */
export function sendSnapshots(server: ServerState, recipients: readonly Player[]): void {
  const { world, events, guard } = server;
  const range = server.config.interestRange;
  const players = recipients.filter(({ client }) => !client.isCongested);
  const frame = players.length > 0 ? world.replication.frame() : undefined;
  const encoder = new PacketEncoder();
  for (const player of players) {
    const { client, participant, stream, inputs } = player;
    const send = (): void => {
      const { character } = participant;
      const origin = character && world.worldPos(character);
      const packet = encoder.encode(stream.next({ frame, interest: { origin, range } }));
      const you = world.replication.id(character) ?? null;
      const ev = events.textFor(player.nextEvent, character, origin, range);
      const head = Buffer.from(`{"t":"snapshot","you":${you},"ack":${inputs.ack},"ev":${ev},"p":`);
      client.sendBytes(Buffer.concat([head, ...packet, END]));
      player.snapshotRound = world.replication.round;
    };
    guard.run('A snapshot', send, undefined);
  }
  for (const player of recipients) player.nextEvent = events.end;
  events.clear(Math.min(events.end, ...readyPlayers(server).map(({ nextEvent }) => nextEvent)));
}
