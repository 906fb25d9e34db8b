// A mode made of blocks, whose players lose the connection and come back.
import { expect, test, vi } from 'vitest';
import { HUD_DOCUMENT_STATUS, type HudOverlayEntry } from '#content/definitions/ui/hudStatus.ts';
import { blockBuilders } from '#content/projects/logic/blockBuilders.ts';
import type { LogicRuntime } from '#game/logic/runtime/createLogicRuntime.ts';
import { startRound } from '#server/rounds.ts';
import { exported, projectOf } from '../logicProjects.ts';
import { type SimulatedPlayer, simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

const { block: b, ref, give, get, set, change, list } = blockBuilders();
const player = () => b('player');
const lives = b('hud_text', { VALUE: get('lives', b('hud_viewing_player')) }, {}, 'text');

/** Players choose a side when they join, and keep it when they respawn. The HUD counts their lives. */
const SIDES = projectOf(
  [
    [b('create_hud', { ITEMS: lives }, {}, 'hud')],
    [b('world_start'), b('create_team', {}, { NAME: 'Red' }, 'red')],
    [
      b('player_joined'),
      give('lives', 'Lives', player()),
      set('lives', 0, player()),
      give('side', 'Side', player()),
      b('show_hud', { HUD: ref('hud_ref', 'hud') }, { FOR: 'player' }),
      b('pick_one', { TITLE: 'Join', NAME: 'side', AUDIENCE: player(), CHOICES: list(ref('team', 'red')) }),
    ],
    [
      b('choice_made', { NAME: 'side' }),
      set('side', b('choice_value'), player()),
      b('assign_team', { CHARACTER: b('character'), TEAM: b('choice_value') }),
    ],
    [b('player_spawn'), change('lives', 1, player())],
    [b('player_death'), b('announce', { MESSAGE: 'You died', AUDIENCE: player() })],
    [
      b('death_continued'),
      b('respawn_player', { PLAYER: player() }),
      b('assign_team', { CHARACTER: b('character_of', { PLAYER: player() }), TEAM: get('side', player()) }),
    ],
  ],
  { kind: 'mode' },
);

test.each([
  ['for a moment', 1, 0],
  ['until the server has noticed', 70, 0],
  ['while dead', 1, 1000],
  ['while a new round begins', 1, 0],
])('a player without a connection %s plays on as if they had just joined', async (when, seconds, damage) => {
  const server = await createTestServer({}, { mode: 'my-logic', files: exported(SIDES) });
  const { run, join } = simulateNetwork(server, { latency: 100 });

  const huds = ({ world }: SimulatedPlayer) => world.status()?.[HUD_DOCUMENT_STATUS] as HudOverlayEntry[];
  const seenBy = (one: SimulatedPlayer) => [
    one.body().alive,
    one.real().team.split('.').pop(),
    ...huds(one).map((hud) => hud.notice ?? hud.choice?.title ?? Reflect.get(hud, 'values').text.value),
  ];
  async function playOneLife(one: SimulatedPlayer) {
    expect(seenBy(one)).toEqual([true, expect.stringMatching('player-'), 1, 'Join']);
    const menu = huds(one)[1];
    // The second click of a double click comes too late.
    for (let clicks = 0; clicks < 2; clicks++)
      one.world.command('hud.pick', menu?.id, menu?.choice?.token, 0);
    run(1);
    expect(seenBy(one)).toEqual([true, 'red', 1]);
    one.real().damage(1000);
    run(5);
    void one.session.continueDeath(String(one.session.hud?.death?.id));
    run(1);
    expect(seenBy(one)).toEqual([true, 'red', 2]);
  }

  const onNotice = vi.fn();
  const bob = await join('Bob', { onNotice });
  const ann = await join('Ann');
  await playOneLife(ann);
  ann.real().damage(damage);
  // Neither side hears from the other.
  ann.session.dispose();
  run(seconds);
  if (when.includes('round')) startRound(server.state);
  const back = await join('Ann', {}, {}, ann.session.welcome.reconnectToken);
  await playOneLife(back);
  await playOneLife(bob);
  const { logic } = server.world.mode as unknown as { logic: LogicRuntime };
  expect([logic.problems, onNotice.mock.calls]).toEqual([[], []]);
});
