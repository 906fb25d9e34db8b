// A mode made of blocks, as the players of a server see it.
import { expect, test } from 'vitest';
import { HUD_DOCUMENT_STATUS } from '#content/definitions/ui/hudStatus.ts';
import { blockBuilders } from '#content/projects/logic/blockBuilders.ts';
import { exported, projectOf } from '../logicProjects.ts';
import { simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

const { block: b, ref, give, get, set, change, list } = blockBuilders();
const me = () => b('player');
const at = (X: number, Z: number) => b('position', { X, Y: 0, Z });
const hud = () => ref('hud_ref', 'hud');

const RULES = projectOf(
  [
    [b('world_start'), b('spawn_vehicle', { ID: 'tank', POSITION: at(20, 20) })],
    [
      b(
        'create_hud',
        {
          ITEMS: [
            b('hud_text', { VALUE: get('presses', b('hud_viewing_player')) }, {}, 'count'),
            b('hud_button', {}, {}, 'button'),
          ],
        },
        {},
        'hud',
      ),
    ],
    [b('player_joined'), give('presses', 'Presses', me()), set('presses', 0, me())],
    [b('player_spawn'), b('show_hud', { HUD: hud() }, { FOR: 'player', MODE: 'cursor' })],
    [
      b('hud_pressed', { BUTTON: ref('hud_button_ref', 'button') }),
      change('presses', 1, me()),
      b('pick_one', { TITLE: 'Where?', NAME: 'place', CHOICES: list('tank'), AUDIENCE: me() }),
    ],
    [
      b('choice_made', { NAME: 'place' }),
      b('hide_hud', { HUD: hud() }, { FOR: 'player' }),
      b('teleport_character', { CHARACTER: b('character'), POSITION: at(16, 20) }),
      b('announce', { MESSAGE: b('choice_value'), AUDIENCE: b('all_players') }),
    ],
  ],
  { kind: 'mode' },
);

test('a player presses a HUD button, picks from a menu and boards a spawned tank', async () => {
  const server = await createTestServer({}, { mode: 'my-logic', files: exported(RULES) });
  const { run, join } = simulateNetwork(server, { latency: 50, jitter: 0 });
  const [ann, bob] = [await join('Ann'), await join('Bob')];
  const shown = ({ world }: typeof ann) => world.status()[HUD_DOCUMENT_STATUS];
  ann.world.command('hud.press', 'mode.my-logic.hud-1', 'button');
  run(0.5);
  const document = (value: number) => ({ cursor: true, values: { count: { value } } });
  const [, menu] = shown(ann) as { id: string; choice: { token: string } }[];
  expect([shown(ann), shown(bob)]).toMatchObject([
    [document(1), { choice: { labels: ['tank'] } }],
    [document(0)],
  ]);

  ann.world.command('hud.pick', menu?.id, menu?.choice.token, 0);
  run(0.5);
  expect([shown(ann), shown(bob)]).toMatchObject([[{ notice: 'tank' }], [document(0), { notice: 'tank' }]]);
  ann.press('KeyF');
  run(0.5);
  expect(ann.body().inVehicle).toBe(true);
});
