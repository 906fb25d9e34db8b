import { slot } from '../language/slots.ts';
import { ALL_PLAYERS, numeric, SERVER, WORLD } from '../language/values.ts';
import { type BlockTable, shapes } from './shapes.ts';

const { value, member } = shapes('Subjects', 1);
const CHARACTER = slot('CHARACTER', 'Character');

export const SUBJECT_BLOCKS: BlockTable = {
  zb_character: member(
    'Character',
    'Character',
    'character',
    'character',
    'Character belongs inside a spawn, health, death or HUD button event.',
  ),
  zb_killer: member('Killer', 'Character', 'killer', 'killer', 'Killer belongs inside a death event.'),
  zb_player: value(
    'Player',
    [],
    'Player',
    ({ context, rt }) => context.participant ?? rt.playerOf(context.character),
    {
      needs: 'player',
      needsMessage: 'Player belongs inside a player spawn, player death or HUD button event.',
    },
  ),
  zb_player_of: value('Player of %1', [CHARACTER], 'Player', (io) => io.rt.playerOf(io.get('CHARACTER'))),
  zb_character_of: value('Character of %1', [slot('PLAYER', 'Player')], 'Character', (io) =>
    io.rt.characterOf(io.get('PLAYER')),
  ),
  zb_all_players: value('All players', [], 'Player group', () => ALL_PLAYERS),
  zb_world: value('World', [], 'World', () => WORLD),
  zb_server: value('Server', [], 'Server', () => SERVER),
  zb_health_of: shapes('Events', 1).value('Health of %1', [CHARACTER], 'Number', (io) =>
    numeric(io.rt.healthOf(io.get('CHARACTER'))),
  ),
};
