import type { SnapshotFrame } from '#session/replication/snapshot.ts';
import type { PacketPart } from '#session/replication/trackedEntity.ts';
import type { EventBuffer } from './eventBuffer.ts';
import type { Player, ServerState } from './serverState.ts';

/** The encoded "snapshot" message, in parts: what has changed since the player's last one. */
export function snapshotFor(
  { world, config }: ServerState,
  player: Player,
  frame: SnapshotFrame,
  events: EventBuffer,
): PacketPart[] {
  const { participant, stream, inputs } = player;
  const { character } = participant;
  const origin = character && world.worldPos(character);
  const range = config.interestRange;
  const you = world.replication.id(character) ?? null;
  const ev = events.textFor(character, origin, range);
  const parts = stream.next({ frame, interest: { origin, range } });
  parts[0] = `{"t":"snapshot","you":${you},"ack":${inputs.ack},"ev":${ev},"p":${parts[0]}`;
  parts.push('}');
  player.snapshotRound = frame.round;
  return parts;
}
