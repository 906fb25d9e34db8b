// Handles the messages of a joined player. Every field is untrusted.
import { textOf } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { LateHudClick } from '#game/ui/hudDocuments.ts';
import { chatForWorld } from '#game/world/chat/chatForWorld.ts';
import type { ClientMessage, WireMessage } from '#session/protocol/messages.ts';
import { CLOSE } from '#session/protocol/protocol.ts';
import { addPing } from './lagCompensation.ts';
import { nameInLog } from './log.ts';
import { sendRoundEnd } from './rounds.ts';
import type { Player, ServerState } from './serverState.ts';

const PROGRAMMING_ERRORS = [TypeError, ReferenceError, RangeError];

type Handler<Result = void> = (
  server: ServerState,
  player: Player,
  message: WireMessage,
  now: number,
) => Result;

const isRequestId = (id: unknown): id is number => Number.isSafeInteger(id);

/** Wraps a service, so that each request gets exactly one answer. */
const service =
  (answer: Handler<unknown>): Handler =>
  (server, player, message, now) => {
    const { id } = message;
    if (!isRequestId(id)) return;
    const failed = { ok: false, reason: 'The request failed', error: 'The request failed' };
    const result = server.guard.run(
      `A "${message.t}" request`,
      () => answer(server, player, message, now),
      failed,
    );
    player.client.send({ t: 'serviceResult', id, result });
  };

const chat: Handler<unknown> = ({ world }, { participant }, { channel, text, request }) =>
  // The line "∞Inf" is decoded as a number.
  chatForWorld(world).sendFromParticipant(participant, {
    channel,
    text: typeof text === 'number' ? String(text) : text,
    request,
  });

const inventory: Handler<unknown> = (
  { world: { inventoryService } },
  { participant, client },
  message,
  now,
) => {
  if (!inventoryService) return { ok: false, reason: 'No round is running' };
  if (!client.limits.inventory.take(now)) return { ok: false, reason: 'Too many requests. Wait a moment.' };
  if (message.action === 'inspect') return inventoryService.inspect(participant, message);
  if (message.action === 'execute') return inventoryService.execute(participant, message.request);
  if (message.action === 'close') return inventoryService.close(participant);
  return { ok: false, reason: 'Unknown inventory action' };
};

const HANDLERS = new Map<string, Handler>(
  Object.entries({
    ready(server, player) {
      const { client, participant } = player;
      if (client.phase !== 'loading') return;
      client.advanceTo('playing');
      server.reconnectTokens.confirm(participant);
      server.world.join(participant);
      server.log(`${nameInLog(participant)} joined from ${client.address}`);
      sendRoundEnd(server, player);
    },
    input(_server, player, { seq, intent, at, extraDelay, viewer }, now) {
      const { client, inputs } = player;
      const madeAt = Number.isFinite(at) ? Number(at) : now;
      if (inputs.isStale(madeAt, now) || !client.limits.inputs.take(now)) return;
      inputs.push(seq, intent, now, madeAt, viewer);
      player.extraDelay = Number.isFinite(extraDelay) ? Math.max(0, Number(extraDelay)) : 0;
    },
    command({ world, guard }, player, { round, name, args = [] }, now) {
      const { client, participant } = player;
      if (!client.limits.commands.take(now) || typeof name !== 'string' || !Array.isArray(args)) return;
      // A click of the last round, or what a dialog sent as it closed with it, must not count in this one.
      if (round !== undefined && round !== world.replication.round) return;
      player.needsStatus = true;
      try {
        guard.watch('A mode command', world.commandFrom(participant, name, args));
      } catch (failure) {
        if (failure instanceof LateHudClick) return;
        // The mode refuses with plain errors, which only the player needs to see.
        if (PROGRAMMING_ERRORS.some((Type) => failure instanceof Type))
          guard.report('A mode command', failure);
        client.send({ t: 'notice', text: reasonOf(failure) });
      }
    },
    console({ world }, player, { id, action, line }) {
      if (!isRequestId(id)) return;
      player.client.send({
        t: 'consoleResult',
        id,
        result: player.console.handleRequest({ action, line }, world),
      });
    },
    resync(_server, { client, stream }, _message, now) {
      if (client.limits.resyncs.take(now)) stream.reset();
    },
    ping({ world }, player, { n, rtt }) {
      if (!isRequestId(n)) return;
      if (Number.isFinite(rtt) && n > 1) addPing(player, Number(rtt));
      player.client.send({ t: 'pong', n, time: world.time });
    },
    leave: (_server, { client }) => client.close(CLOSE.left, 'Left'),
    chat: service(chat),
    inventory: service(inventory),
    deathContinue: service(({ world }, { participant }, { deathId }) =>
      world.corpses.continue(participant, textOf(deathId)),
    ),
  } satisfies Record<Exclude<ClientMessage['t'], 'hello'>, Handler>),
);

/** Ignores unknown types, which a newer client may send. */
export const handleRequest: Handler = (server, player, message, now) =>
  HANDLERS.get(message.t)?.(server, player, message, now);
