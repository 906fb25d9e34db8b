// Forwards the world's events to the players.
import type { CleanUp } from '#core/disposal.ts';
import { V } from '#core/vector.ts';
import type { Participant } from '#game/world/participant.ts';
import { encode } from '#session/protocol/codec.ts';
import type { ServerMessage } from '#session/protocol/messages.ts';
import type { ServerState } from './serverState.ts';

/** Returns the subscriptions' clean-ups. */
export function forwardWorldEvents({ world, events, players, beforeWelcome }: ServerState): CleanUp[] {
  const id = (entity: object | undefined) => world.replication.id(entity);
  const sendTo = (participant: Participant, message: ServerMessage): void => {
    // Encoded here, so that values that a mode can't send fail in its own call, and not in the handshake.
    const text = encode(message);
    const player = players.get(participant);
    if (player) player.client.sendText(text);
    else beforeWelcome.set(participant, [...(beforeWelcome.get(participant) ?? []), text]);
  };
  return [
    world.events.on('effect', ({ kind, args }) => {
      const a = args.map((value) => (value instanceof V ? { v: value.toArray() } : value));
      events.add({ e: 'fx', k: kind, a }, { near: args.find((value) => value instanceof V) });
    }),
    world.events.on('shot', ({ character, item }) => {
      const v = 'soundVolume' in item ? item.soundVolume : undefined;
      events.add(
        { e: 'shot', c: id(character), i: character.item.id, v },
        { near: world.worldPos(character) },
      );
    }),
    world.events.on('vehicleShot', ({ pos, rate, volume, character }) =>
      events.add({ e: 'vshot', p: pos.toArray(), r: rate, v: volume, c: id(character) }, { near: pos }),
    ),
    world.events.on('explosion', ({ pos, radius }) =>
      events.add({ e: 'boom', p: pos.toArray(), r: radius }, { near: pos }),
    ),
    world.events.on('died', ({ character, how, killer, zone }) =>
      events.add({ e: 'died', c: id(character), how, k: id(killer), z: zone }),
    ),
    world.events.on('cash', ({ character, amount }) =>
      events.add({ e: 'cash', amount }, { only: character }),
    ),
    world.events.on('hurt', ({ character }) => {
      if (character.isPlayer) events.add({ e: 'hurt' }, { only: character });
    }),
    world.events.on('hitConfirm', ({ attacker, zone, fatal }) =>
      events.add({ e: 'hit', z: zone, k: fatal ? 1 : undefined }, { only: attacker }),
    ),
    world.events.on('chat', ({ participant, message }) => sendTo(participant, { t: 'chat', message })),
    world.events.on('screen', ({ participant, screen, args }) =>
      sendTo(participant, {
        t: 'screen',
        screen,
        args: { ...args, body: id(args.body as object | undefined) },
      }),
    ),
  ];
}
