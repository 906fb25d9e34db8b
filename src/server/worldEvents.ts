// Forwards the world's events to the players.
import type { CleanUp } from '#core/disposal.ts';
import { recordKeys } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { EVENTS, type Forwarding } from '#game/world/eventNames.ts';
import type { Participant } from '#game/world/participant.ts';
import type { WorldEvents } from '#game/world/worldEvents.ts';
import type { ServerMessage } from '#session/protocol/messages.ts';
import type { ServerState } from './serverState.ts';

type EventName = keyof typeof EVENTS;

/** By what they send. */
type Senders = {
  readonly [Name in EventName as NonNullable<(typeof EVENTS)[Name]>]: (event: WorldEvents[Name]) => void;
};

/** Returns the subscriptions' clean-ups. */
export function forwardWorldEvents(server: ServerState): CleanUp[] {
  // So typed that clients can't know a wire event that nothing here sends.
  const senders: Readonly<Record<Forwarding, (event: never) => void>> = sendersFor(server);
  return recordKeys(EVENTS).flatMap((name) => {
    const sent = EVENTS[name];
    return sent ? [server.world.events.on(name, senders[sent] as (event: unknown) => void)] : [];
  });
}

function sendersFor({ world, events, players }: ServerState): Senders {
  const id = (entity: object | undefined) => world.replication.id(entity);
  const sendTo = (participant: Participant, message: ServerMessage): void =>
    players.get(participant)?.client.send(message);
  return {
    fx({ kind, args }) {
      const a = args.map((value) => (value instanceof V ? { v: value.toArray() } : value));
      events.add({ e: 'fx', k: kind, a }, { near: args.find((value) => value instanceof V) });
    },
    shot({ character, item }) {
      const v = 'soundVolume' in item ? item.soundVolume : undefined;
      events.add(
        { e: 'shot', c: id(character), i: character.item.id, v },
        { near: world.worldPos(character) },
      );
    },
    vshot: ({ pos, rate, volume, character }) =>
      events.add({ e: 'vshot', p: pos.toArray(), r: rate, v: volume, c: id(character) }, { near: pos }),
    boom: ({ pos, radius, owner }) =>
      events.add({ e: 'boom', p: pos.toArray(), r: radius, c: id(owner ?? undefined) }, { near: pos }),
    died: ({ character, how, killer, zone }) =>
      events.add({ e: 'died', c: id(character), how, k: id(killer), z: zone }),
    cash: ({ character, amount }) => events.add({ e: 'cash', amount }, { only: character }),
    hurt({ character }) {
      if (character.isPlayer) events.add({ e: 'hurt' }, { only: character });
    },
    hit: ({ attacker, victim, zone, kind, fatal }) =>
      events.add({ e: 'hit', c: id(victim), z: zone, d: kind, k: fatal ? 1 : undefined }, { only: attacker }),
    chat: ({ participant, message, label }) => sendTo(participant, { t: 'chat', message, label }),
    screen: ({ participant, screen, args }) =>
      sendTo(participant, {
        t: 'screen',
        screen,
        args: { ...args, body: id(args.body as object | undefined) },
      }),
  };
}
