// The server's rounds: one after another, with the same map and mode.
import { endScreenFor } from '#game/modes/endScreenFor.ts';
import type { Player, ServerState } from './serverState.ts';

/** Throws if the mode can't start. */
export function startRound(server: ServerState): void {
  const { world, config, players } = server;
  const { mode, settings, systems, communication } = config;
  // Before the setup, so that the screens which it opens belong to the new round.
  const round = world.replication.round + 1;
  for (const { client, sentStatus } of players.values()) {
    client.send({ t: 'round', round, mode, settings });
    sentStatus.clear();
  }
  // A round that fails to start is tried again.
  scheduleNextRound(server);
  world.state = 'over';
  world.reset({ mode, settings, systems, communication });
  world.state = 'play';
  server.events.take();
  server.nextRoundTick = undefined;
}

function scheduleNextRound(server: ServerState): void {
  const { roundRestartDelay, tickRate } = server.config;
  server.nextRoundTick = server.ticks + roundRestartDelay * tickRate;
}

export function endRound(server: ServerState): void {
  scheduleNextRound(server);
  server.log(`Round ${server.world.replication.round} is over`);
  // A mode's answer that can't be sent must not keep the others from their own.
  for (const player of server.players.values())
    server.guard.run('The end of a round', () => sendRoundEnd(server, player), undefined);
}

/** Does nothing while a round is on. */
export function sendRoundEnd(
  { world, config, ticks, nextRoundTick }: ServerState,
  { client, participant }: Player,
): void {
  if (nextRoundTick === undefined || client.phase !== 'playing') return;
  client.send({
    t: 'ended',
    ...endScreenFor(world, participant),
    next: (nextRoundTick - ticks) / config.tickRate,
  });
}
