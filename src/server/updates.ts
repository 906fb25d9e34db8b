// What the players are sent regularly: snapshots of the world, and the status that their HUD shows.
import type { Message } from './client.ts';
import { PacketCompressor } from './compression.ts';
import { readyPlayers, type ServerState } from './serverState.ts';
import { snapshotFor } from './snapshots.ts';
import { statusFor } from './status.ts';

/** Sends what is due in this tick, in one write for each player. A congested client is skipped, and catches up later. */
export function sendUpdates(server: ServerState): void {
  const { world, config, guard, events, ticks } = server;
  const { tickRate, snapshotRate, statusRate } = config;
  const isDue = (rate: number, offset = 0): boolean => ((ticks + offset) * rate) % tickRate < rate;
  const players = readyPlayers(server).filter(({ client }) => !client.isCongested);
  const hasSnapshots = isDue(snapshotRate);
  const frame = hasSnapshots && players.length > 0 ? world.replication.frame() : undefined;
  // Statuses are spread over the ticks, but go out together with snapshots.
  const spacing = Math.round(tickRate / snapshotRate);
  const compressor = new PacketCompressor();
  for (const player of players) {
    const messages: Message[] = [];
    const add = (name: string, encode: () => Message): void =>
      guard.run(name, () => void messages.push(encode()), undefined);
    if (frame) {
      add('A snapshot', () => {
        const parts = snapshotFor(server, player, frame);
        return player.client.isCompressing ? compressor.compress(parts) : parts.join('');
      });
    }
    // A client clears its status at the first snapshot of a round.
    if (
      isDue(statusRate, player.participant.id * spacing) &&
      player.snapshotRound === world.replication.round
    )
      add('A status', () => statusFor(server, player));
    player.client.sendAll(messages);
  }
  if (hasSnapshots) events.clear();
}
