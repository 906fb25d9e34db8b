// What the players are sent regularly: snapshots of the world, and the status that their HUD shows.
import type { SnapshotFrame } from '#session/replication/snapshot.ts';
import type { PacketPart } from '#session/replication/trackedEntity.ts';
import { type Player, readyPlayers, type ServerState } from './serverState.ts';
import { statusFor } from './status.ts';

/** How many players are served at once. Between two groups, the server handles messages. */
const GROUP_SIZE = 16;
/** In seconds. The events of skipped snapshots come with the next one, but older ones would be out of place. */
const MAX_EVENT_AGE = 0.2;

/** Reads what is due in this tick, and sends it between this tick and the next, to one group of players after another. */
export function sendUpdates(server: ServerState): void {
  const updates = sendInGroups(server);
  server.updates = updates;
  updates.next();
  setImmediate(function sendNext() {
    if (server.updates !== updates) return;
    const start = performance.now();
    const isDone = server.guard.run('The updates', () => updates.next().done, true);
    if (isDone) server.updates = undefined;
    else setImmediate(sendNext);
    server.betweenTicksMs += performance.now() - start;
  });
}

/** Serves the players who are still waiting. Call before the world changes. */
export function finishUpdates(server: ServerState): void {
  for (const _group of server.updates ?? []);
  server.updates = undefined;
}

/** Congested clients are skipped, and catch up later. */
function* sendInGroups(server: ServerState): Generator<undefined, void> {
  const { world, config, guard, ticks } = server;
  const { tickRate, snapshotRate, statusRate } = config;
  const isDue = (rate: number, offset = 0): boolean => ((ticks + offset) * rate) % tickRate < rate;
  const ready = readyPlayers(server);
  // A status goes out with the next snapshot. The players' are spread over several.
  const spacing = Math.round(tickRate / snapshotRate);
  for (const player of ready) player.needsStatus ||= isDue(statusRate, player.participant.id * spacing);
  if (!isDue(snapshotRate)) return;

  server.poses.record(world);
  const events = server.events.take();
  const maxBuffers = 1 + Math.ceil(snapshotRate * MAX_EVENT_AGE);
  for (const player of ready) player.events = [...player.events, events].slice(-maxBuffers);
  const players = ready.filter(({ client }) => !client.isCongested);
  if (players.length === 0) return;
  const frame = world.replication.frame();
  for (let start = 0; start < players.length; start += GROUP_SIZE) {
    yield;
    for (const player of players.slice(start, start + GROUP_SIZE)) {
      const { client, participant } = player;
      // Players may have left since the tick.
      if (client.phase !== 'playing') continue;
      guard.run('A snapshot', () => client.sendParts(snapshotFor(server, player, frame)), undefined);
      client.ping();
      // Until the next status, a respawned player would see the death's HUD over the new life.
      const isStatusDue = player.needsStatus || participant.alive !== player.wasAlive;
      // A client clears its status at the first snapshot of a round.
      if (!isStatusDue || player.snapshotRound !== world.replication.round) continue;
      guard.run('A status', () => client.sendParts([statusFor(server, player)]), undefined);
      player.wasAlive = participant.alive;
      player.needsStatus = false;
    }
  }
}

/** The encoded "snapshot" message, in parts: what has changed since the player's last one. */
function snapshotFor({ world, config }: ServerState, player: Player, frame: SnapshotFrame): PacketPart[] {
  const { participant, stream, inputs } = player;
  const { character } = participant;
  const origin = character && world.worldPos(character);
  const range = config.interestRange;
  const you = world.replication.id(character) ?? null;
  // Those of an earlier round name characters that are gone.
  const events = player.snapshotRound === frame.round ? player.events : player.events.slice(-1);
  const ev = events.flatMap((buffer) => buffer.textsFor(character, origin, range));
  player.events = [];
  const parts = stream.next({ frame, interest: { origin, range } });
  parts[0] = `{"t":"snapshot","you":${you},"ack":${inputs.ack},"ev":[${ev}],"p":${parts[0]}`;
  parts.push('}');
  player.snapshotRound = frame.round;
  return parts;
}
