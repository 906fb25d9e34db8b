import { slot } from '../language/slots.ts';
import { numeric, signalData, signalName } from '../language/values.ts';
import { type BlockTable, shapes } from './shapes.ts';

const [v1, v3, v5] = [shapes('Events', 1), shapes('Events', 3), shapes('Events', 5)];
const SIGNAL = slot('SIGNAL', 'Text');

export const EVENT_BLOCKS: BlockTable = {
  zb_player_joined: v5.hat('On player joined', [], 'playerJoined', ['player']),
  zb_player_left: v5.hat('On player left', [], 'playerLeft', ['player']),
  zb_damage_dealt: v5.hat(
    'On damage dealt',
    [],
    'hurt',
    ['character', 'attacker', 'damage'],
    ({ context }) => Number(context.amount) > 0,
  ),
  zb_object_used: v5.hat('On object interaction', [], 'objectUsed', ['character', 'player', 'object']),
  zb_damage_attacker: shapes('Subjects', 5).member('Attacker', 'Character', 'attacker', 'attacker'),
  zb_damage_amount: v5.member('Damage dealt', 'Number', 'amount', 'damage'),
  zb_world_start: v1.hat('On world start', [], 'worldStart', []),
  zb_player_spawn: v1.hat('On player spawn', [], 'playerSpawn', ['character', 'player']),
  zb_player_death: v1.hat('On player death', [], 'death', ['character', 'killer', 'player'], (io) =>
    io.rt.isPlayer(io.context.character),
  ),
  zb_character_death: v1.hat('On character death', [], 'death', ['character', 'killer']),
  zb_health_below: v1.hat(
    'When health reaches %1 or lower',
    [slot('LIMIT', 'Number')],
    'hurt',
    ['character'],
    (io) => {
      const limit = numeric(io.get('LIMIT'));
      return Number(io.context.previousHealth) > limit && Number(io.context.health) <= limit;
    },
  ),
  zb_signal_received: v1.hat(
    'When I receive %1',
    [SIGNAL],
    'signal',
    ['signalData'],
    (io) => signalName(io.get('SIGNAL')) === io.context.signal,
  ),
  zb_send_signal: v1.action('Send signal %1', [SIGNAL], (io) =>
    io.rt.signal(signalName(io.get('SIGNAL')), undefined, io.context),
  ),
  zb_send_signal_data: v3.action('Send signal %1 with data %2', [SIGNAL, slot('DATA', 'Value')], (io) =>
    io.rt.signal(signalName(io.get('SIGNAL')), signalData(io.get('DATA')), io.context),
  ),
  zb_signal_data: v3.value(
    'Received data',
    [],
    'Value',
    ({ context: { data, dataError } }) => {
      if (typeof dataError === 'string') throw new Error(dataError);
      return data;
    },
    { needs: 'signalData', needsMessage: 'Received data belongs inside a signal event.' },
  ),
};
