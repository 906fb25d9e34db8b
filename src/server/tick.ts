import { IntentController } from '#simulation/playerInput/intentController.ts';
import { startRound } from './rounds.ts';
import type { ServerState } from './serverState.ts';
import { finishUpdates, sendUpdates } from './updates.ts';

/** One fixed step: timeouts, inputs, simulation, and what is due to be sent. No failure escapes it. */
export function tick(server: ServerState): void {
  const { world, config, guard } = server;
  const start = performance.now();
  server.ticks++;
  guard.run('The updates', () => finishUpdates(server), undefined);
  const tickMs = 1000 / config.tickRate;
  for (const client of server.clients) client.enforceTimeouts(tickMs);
  for (const participant of server.reconnectTokens.advance(tickMs))
    guard.run('The departure of a player', () => world.leave(participant), undefined);
  if (server.ticks >= (server.nextRoundTick ?? Infinity))
    guard.run('The next round', () => startRound(server), undefined);
  for (const { inputs, participant } of server.players.values()) {
    const { controller } = participant;
    const target = controller instanceof IntentController ? controller : undefined;
    const viewer = world.replication.id(target?.c.boat ?? target?.c);
    guard.run('An input', () => inputs.apply(target, start, viewer), undefined);
  }
  // Without players the world stands still, or a match could be over before anybody joins. A decided round still makes
  // way for the next.
  if (world.participants.length > 0 || world.result !== null)
    guard.run('The simulation', () => world.simulate(1 / config.tickRate), undefined);
  const simulated = performance.now();

  guard.run('The updates', () => sendUpdates(server), undefined);
  const end = performance.now();
  server.stats.record(
    {
      tickMs: end - start,
      simulationMs: simulated - start,
      networkMs: end - simulated + server.betweenTicksMs,
    },
    end,
  );
  server.betweenTicksMs = 0;
}
