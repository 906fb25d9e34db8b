import type { Player, ServerState } from './serverState.ts';

/** Sends these players the changes since their last packet. A congested client is skipped, and catches up later. */
export function sendSnapshots(server: ServerState, recipients: readonly Player[]): void {
  const { world, events, guard } = server;
  const range = server.config.interestRange;
  const players = recipients.filter(({ client }) => !client.isCongested);
  const frame = players.length > 0 ? world.replication.frame() : undefined;
  for (const player of players) {
    const { client, participant, stream, inputs } = player;
    const send = (): void => {
      const { character } = participant;
      const origin = character && world.worldPos(character);
      const packet = stream.next({ frame, interest: { origin, range } });
      const you = world.replication.id(character) ?? null;
      const ev = events.textFor(character, origin, range);
      client.sendText(`{"t":"snapshot","you":${you},"ack":${inputs.ack},"ev":${ev},"p":${packet}}`);
      player.snapshotRound = world.replication.round;
    };
    guard.run('A snapshot', send, undefined);
  }
  events.clear();
}
