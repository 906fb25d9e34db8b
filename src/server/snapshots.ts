import type { SnapshotFrame } from '#session/replication/snapshot.ts';
import type { Player, ServerState } from './serverState.ts';

/** The encoded "snapshot" message: what has changed since the player's last one. */
export function snapshotFor(server: ServerState, player: Player, frame: SnapshotFrame): string {
  const { world, events, config } = server;
  const { participant, stream, inputs } = player;
  const { character } = participant;
  const origin = character && world.worldPos(character);
  const range = config.interestRange;
  const you = world.replication.id(character) ?? null;
  const ev = events.textFor(character, origin, range);
  const packet = stream.next({ frame, interest: { origin, range } });
  player.snapshotRound = frame.round;
  return `{"t":"snapshot","you":${you},"ack":${inputs.ack},"ev":${ev},"p":${packet}}`;
}
