// Every block of the engine, run on the test bench.
import { expect, test } from 'vitest';
import { blockBuilders, type Plug } from '#content/projects/logic/blockBuilders.ts';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { type LogicProject, type SavedBlock, savedBlocks } from '#content/projects/logic/logicProject.ts';
import { LOGIC } from '#game/logic/blocks/catalogue.ts';
import { compileLogicProject } from '#game/logic/compiler/compileProject.ts';
import { projectOf } from '#testing/logicProjects.ts';
import { createLogicPreview, type LogicPreview } from './logicPreview.ts';
import { TestBench, TestInputs } from './testBench.ts';

const { block: b, ref, give, get, set, change, list, template, greater, when } = blockBuilders();
const pair = (type: string, LEFT: Plug, RIGHT: Plug, fields?: object) => b(type, { LEFT, RIGHT }, fields);
const me = () => b('character_of', { PLAYER: b('player') });
const mine = (type: string, more = {}) => b(type, { CHARACTER: me(), ...more });
const at = (X: number, Y: number, Z: number) => b('position', { X, Y, Z });
const zone = () => b('zone_named', { NAME: 'Center' });
const [team, group] = [(id: string) => ref('team', id), (id: string) => ref('group', id)];
const member = (type: string) => b(type, { MEMBER: b('player'), GROUP: group('a') });
const broken = () => greater(pair('divide', 1, 0), 0);
const last = () => b('spawned_entity');
const out = (value: Plug) => set('out', value);

/** Runs when the player spawns, after the variable "out", two teams and two groups have been created. */
const project = (stack: readonly SavedBlock[], ...others: SavedBlock[][]) =>
  projectOf(
    [
      [
        b('world_start'),
        give('out', 'out'),
        ...['red', 'blue'].map((id) => b('create_team', {}, { NAME: id }, id)),
        ...['a', 'b'].map((id) => b('create_group', {}, { NAME: id }, id)),
      ],
      [b('player_spawn'), ...stack],
      ...others,
    ],
    { kind: 'mode' },
  );
function start(...args: Parameters<typeof project>): LogicPreview {
  const bench = createLogicPreview(compileLogicProject(project(...args)));
  bench.world.announceSpawn(bench.viewer);
  return bench;
}
/** The value of "out", or the first problem. */
const outcome = ({ runtime }: LogicPreview) =>
  runtime.problems[0]?.message ?? runtime.inspect().find(({ variable }) => variable === 'out')?.value;

/** The outcome, the value block, and what runs before it. */
const VALUES: [unknown, Plug, ...SavedBlock[]][] = [
  [5, pair('add', 2, 3)],
  [0.3, pair('add', 0.1, 0.2)],
  [-1, pair('subtract', 2, 3)],
  [6, pair('multiply', 2, 3)],
  [0.5, pair('divide', 1, 2)],
  ['Cannot divide by zero.', broken()],
  ['This block needs a finite number.', pair('multiply', 1e308, 10)],
  [2, pair('min', 2, 3)],
  [3, pair('max', 2, 3)],
  [-2, b('round', { VALUE: -2.5 })],
  [3, pair('random_number', 3, 3)],
  [false, pair('and', false, broken())],
  [true, pair('or', true, broken())],
  [false, b('not', { VALUE: true })],
  [false, pair('compare', '1', 1, { OP: 'eq' })],
  [true, pair('compare', 1, 2, { OP: 'lt' })],
  [true, b('exists', { VALUE: false })],
  [false, b('exists', { VALUE: get('out') })],
  ['Yes $& {0} Yes', template('{1} {2} {0} {1}', true, '$&')],
  ['[1, 3]', b('list_remove', { LIST: list(1, 2, 3), INDEX: 2.7 })],
  ['There is no item at this position in the list.', b('list_remove', { LIST: list(1), INDEX: 0 })],
  [2, b('list_count', { LIST: list(1, list(2, 3)) })],
  [false, b('list_contains', { LIST: list(list(2)), ITEM: 2 })],
  [undefined, b('list_at', { LIST: list(1), INDEX: 5 })],
  [7, b('list_random', { LIST: list(7) })],
  [1, get('out'), change('out', 1)],
  ['This block needs a finite number.', get('out'), out('7'), change('out', 1)],
  [2, get('out'), out(0), b('repeat', { COUNT: 2.9, DO: change('out', 1) })],
  [3, get('out'), out(0), b('repeat_while', { TEST: greater(3, get('out')), DO: change('out', 1) })],
  [7, get('out'), out(0), b('for_each', { LIST: list(3, 4), DO: change('out', b('list_item')) })],
  [2, get('out'), when(false, out(1), when(true, out(2)))],
  [9, b('timer_remaining', { NAME: ' ü! ' }), b('timer_start', { NAME: 'ü!', SECONDS: 9 })],
  [
    0,
    b('timer_remaining', { NAME: 'x' }),
    b('timer_start', { NAME: 'x', SECONDS: 9 }),
    b('timer_cancel', { NAME: 'x' }),
  ],
  [1, get('v', b('server')), give('v', 'v', b('server')), set('v', 1, b('server'))],
  [1, get('v', b('player')), give('v', 'v', b('all_players')), set('v', 1, b('player'))],
  [1, get('v', team('red')), give('v', 'v', b('all_teams')), set('v', 1, team('red'))],
  ['Give this variable to its subject first.', 0, set('out', 1, b('player'))],
  ['Preview player', mine('player_of')],
  [
    true,
    pair('compare', mine('team_of'), team('red'), { OP: 'eq' }),
    mine('assign_team', { TEAM: team('red') }),
  ],
  [
    'Choose two existing teams to set their relationship.',
    0,
    pair('relationship', team('red'), mine('team_of')),
  ],
  ['[a, b]', b('all_groups')],
  [true, member('in_group'), member('group_add')],
  ['[a]', b('groups_of', { MEMBER: b('player') }), member('group_add')],
  ['[]', b('group_members', { GROUP: group('a') }), member('group_add'), member('group_remove')],
  [
    'hostile',
    pair('group_relation', group('b'), group('a')),
    pair('group_relationship', group('a'), group('b'), { RELATION: 'hostile' }),
  ],
  [5, pair('distance', at(3, 4, 0), at(0, 0, 0))],
  ['12, 0, 0', b('point_named', { NAME: 'Start' })],
  ['0, 1, 0', b('position_of', { TARGET: zone() })],
  ['No point named "x" on this map.', b('point_named', { NAME: ' x ' })],
  [
    '[Preview player]',
    b('zone_contents', { ZONE: zone() }),
    mine('teleport_character', { POSITION: at(5, 0, 5) }),
  ],
  [
    60,
    mine('health_of'),
    mine('set_health', { AMOUNT: 70 }),
    mine('damage_character', { AMOUNT: 15 }),
    mine('heal_character', { AMOUNT: 5 }),
  ],
  [
    100,
    mine('health_of'),
    mine('protect_character', { PROTECTED: true }),
    mine('damage_character', { AMOUNT: 15 }),
  ],
  ['This player cannot respawn yet.', 0, b('respawn_player', { PLAYER: b('player') })],
  [
    'This player cannot respawn yet.',
    0,
    mine('kill_character'),
    b('respawn_player', { PLAYER: b('player') }),
  ],
  [
    '[Preview player, Bo]',
    b('all_characters'),
    b('spawn_character', { NAME: ' Bo ', POSITION: at(0, 0, 0) }),
  ],
  [
    '2, 0, 0',
    b('position_of', { TARGET: last() }),
    b('spawn_object', { ID: 'x', POSITION: at(1, 0, 0) }),
    b('spawn_vehicle', { ID: 'y', POSITION: at(2, 0, 0) }),
  ],
  [
    'Choose an existing character or object.',
    0,
    b('spawn_vehicle', { ID: 'y', POSITION: at(2, 0, 0) }),
    b('remove_entity', { ENTITY: last() }),
    b('remove_entity', { ENTITY: last() }),
  ],
];

test.each(VALUES)('value case %# results in %j', (expected, value, ...before) => {
  expect(outcome(start([...before, out(value)]))).toBe(expected);
});

const CHARACTER = () => b('character');
/** The hat, what it reads, the outcome, the event, and its payload beside the viewer and its body. */
const EVENTS: [SavedBlock, Plug, unknown, string, object?][] = [
  [b('player_joined'), b('player'), 'Preview player', 'playerJoined'],
  [b('player_left'), b('player'), 'Preview player', 'playerLeft'],
  [b('player_spawn'), CHARACTER(), 'Preview player', 'playerSpawn'],
  [b('death_continued'), 1, 1, 'deathContinued'],
  [b('player_death'), 1, undefined, 'death', { character: { health: 0 } }],
  [b('character_death'), b('killer'), 'Bo', 'death', { killer: { name: 'Bo' } }],
  [
    b('damage_dealt'),
    template('{1} {2}', b('damage_attacker'), b('damage_amount')),
    'Bo 4',
    'hurt',
    { attacker: { name: 'Bo' }, amount: 4 },
  ],
  [b('damage_dealt'), 1, undefined, 'hurt', { amount: 0 }],
  [b('health_below', { LIMIT: 50 }), 1, 1, 'hurt', { previousHealth: 60, health: 50 }],
  [b('health_below', { LIMIT: 50 }), 1, undefined, 'hurt', { previousHealth: 50, health: 40 }],
  [b('object_used'), b('interacted_object'), 'Object', 'objectUsed', { object: {} }],
  [
    b('signal_received', { SIGNAL: ' Power ' }),
    b('signal_data'),
    'Too big',
    'signal',
    { signal: 'Power', dataError: 'Too big' },
  ],
  [b('timer_finished', { NAME: 'A' }), 1, undefined, 'timerFinished', { timer: 'a' }],
];

test.each(EVENTS)('event case %#', (hat, value, expected, event, payload = {}) => {
  const bench = start([], [hat, out(value)]);
  bench.runtime.dispatch(event, { participant: bench.viewer, character: bench.viewer.character, ...payload });
  expect(outcome(bench)).toBe(expected);
});

test('the test panel kills an NPC that has a place, by someone who can be healed', () => {
  const killer = () => ({ CHARACTER: b('killer') });
  const stack = [
    b('character_death'),
    b('heal_character', { ...killer(), AMOUNT: 5 }),
    out(template('{1} / {2}', b('position_of', { TARGET: CHARACTER() }), b('health_of', killer()))),
  ];
  const bench = new TestBench(project([], stack), new TestInputs());
  bench.send('npcDeath');
  expect(outcome(bench.preview)).toBe('12, 0, 0 / 100');
});

test('Team Scoring puts the test player on the side with fewer living players, or else on each in turn', () => {
  const bench = new TestBench(logicExample('scoring'), new TestInputs());
  expect([1, 2, 3].map(() => bench.send('playerSpawn'))).toEqual([
    'Spawned on Red',
    'Spawned on Blue',
    'Spawned on Red',
  ]);
  // By another player, on Red.
  bench.send('npcDeath');
  expect([bench.send('playerSpawn'), bench.send('playerSpawn')]).toEqual([
    'Spawned on Blue',
    'Spawned on Blue',
  ]);
});

test('a mode without a Respawn block is known to leave its players dead', () => {
  const lacksRespawn = (tested: LogicProject) => new TestBench(tested, new TestInputs()).lacksRespawn;
  expect([
    lacksRespawn(project([], [b('world_start')])),
    lacksRespawn(logicExample('scoring')),
    lacksRespawn(logicExample('capture')),
    lacksRespawn(logicExample('flow')),
  ]).toEqual([true, false, false, false]);
});

test('ids of nothing installed are named, in the slots that take ids', () => {
  const { missingIds } = new TestBench(
    project([
      mine('give_item', { ITEM: 'jeans' }),
      mine('give_item', { ITEM: 'my-guns.ak' }),
      out('my-guns.m'),
    ]),
    new TestInputs(),
  );
  expect(missingIds).toEqual(['my-guns.ak']);
});

const ZONES = [
  [out(0)],
  [b('zone_enter', { NAME: 'Center' }), change('out', 1)],
  [b('zone_leave', { NAME: 'Center' }), change('out', 10)],
] as [SavedBlock[], ...SavedBlock[][]];
test('a zone is entered and left once', () => {
  const bench = start(...ZONES);
  const after = [true, true, false, false].map((inside) => {
    bench.moveViewer(inside);
    return outcome(bench);
  });
  expect(after).toEqual([1, 1, 11, 11]);
});

const EQUIP = [
  mine('give_item', { ITEM: 'a' }),
  mine('equip_loadout', { LOADOUT: 'b' }),
  mine('take_item', { ITEM: 'a' }),
];
test('items are given and taken', () => {
  expect(start(EQUIP).viewer.character.equipment).toEqual(new Set(['b']));
});

const hud = () => ref('hud_ref', 'hud');
const HUD: Parameters<typeof project> = [
  [b('show_hud', { HUD: hud() }, { FOR: 'player', MODE: 'cursor' })],
  [b('launch_setting', {}, { NAME: 'Length', DEFAULT: 45 }, 'length')],
  [
    b(
      'create_hud',
      {
        ITEMS: b('hud_panel', {
          ITEMS: [
            b('hud_image'),
            b(
              'hud_text',
              { VALUE: b('visible_value', { VALUE: b('hud_viewing_player'), AUDIENCE: group('a') }) },
              {},
              'secret',
            ),
            b(
              'hud_bar',
              {
                VALUE: pair('divide', b('health_of', { CHARACTER: b('hud_viewer') }), 3),
                MAX: b('setting_value', { SETTING: ref('setting_ref', 'length') }),
              },
              {},
              'bar',
            ),
            b('hud_list', { LIST: list(1, 2), ROW: template('#{1}', b('list_item')) }, {}, 'rows'),
            b('hud_list', { LIST: list(true, get('out')) }, {}, 'items'),
            b('hud_button', {}, {}, 'join'),
          ],
        }),
      },
      {},
      'hud',
    ),
  ],
  [
    b('hud_pressed', { BUTTON: ref('hud_button_ref', 'join') }),
    member('group_add'),
    b('hide_hud', { HUD: hud() }),
    b('show_hud_to', { HUD: hud(), AUDIENCE: group('a') }),
  ],
  [b('death_continued'), b('hide_hud_from', { HUD: hud(), AUDIENCE: CHARACTER() })],
];
test('a HUD shows its bindings to its audience, and the latest show or hide decides', () => {
  const { runtime, viewer } = start(...HUD);
  const values = {
    secret: { value: '' },
    bar: { value: 100 / 3, max: 45 },
    rows: { rows: ['#1', '#2'] },
    items: { rows: ['Yes', ''] },
  };
  expect(runtime.hudStatus('hud', viewer)).toEqual({ cursor: true, values });
  expect(runtime.hudStatus('hud', { name: 'Other' })).toBeUndefined();
  runtime.dismissHud('hud', viewer);
  expect(runtime.hudStatus('hud', viewer)).toBeUndefined();
  runtime.dispatch('hudButton', { button: 'join', participant: viewer });
  expect(runtime.hudStatus('hud', viewer)).toMatchObject({
    cursor: false,
    values: { secret: { value: viewer.name } },
  });
  runtime.dispatch('deathContinued', { character: viewer.character });
  expect([runtime.hudStatus('hud', viewer), runtime.problems]).toEqual([undefined, []]);
});

test('the test panel says whether players could press a HUD button', () => {
  const answers = ['cursor', 'overlay'].map((MODE) => {
    const show = b('show_hud', { HUD: hud() }, { MODE });
    const layout = b('create_hud', { ITEMS: b('hud_button', {}, {}, 'join') }, {}, 'hud');
    return new TestBench(projectOf([[b('world_start'), show], [layout]]), new TestInputs()).press(
      'hud',
      'join',
    );
  });
  expect(answers).toEqual(['Test event sent.', expect.stringContaining('needs the HUD to be shown')]);
});

test('the test panel says what keeps a HUD on the screen empty, after each event', () => {
  const problemsOf = (VALUE: SavedBlock, ...shown: SavedBlock[]) => {
    const layout = b('create_hud', { ITEMS: b('hud_text', { VALUE }) }, {}, 'hud');
    const bench = new TestBench(projectOf([[b('world_start'), ...shown], [layout]]), new TestInputs());
    return [() => bench.started(), () => bench.send('playerSpawn')].map((step) => {
      step();
      return bench.problems.length;
    });
  };
  const show = b('show_hud', { HUD: hud() });
  const unnamed = b('timer_remaining', { NAME: '' });
  expect([problemsOf(unnamed, show), problemsOf(unnamed), problemsOf(b('world'), show)]).toEqual([
    [1, 1],
    [0, 0],
    [0, 0],
  ]);
});

const MENU: Parameters<typeof project> = [
  [
    b('announce', { MESSAGE: 'Hello', AUDIENCE: b('all_players') }),
    b('pick_one', { TITLE: 'Pick', NAME: 'Class', CHOICES: list(get('out'), 'medic', true), AUDIENCE: me() }),
  ],
  [b('choice_made', { NAME: 'Class' }), out(b('choice_value'))],
];
test('a menu is answered once, and a notice lasts four seconds', () => {
  const bench = start(...MENU);
  const {
    viewer,
    runtime: { presentation },
  } = bench;
  const { token = '', labels } = presentation.read(viewer)?.choice ?? {};
  expect(labels).toEqual(['Unset', 'medic', 'Yes']);
  expect(() => presentation.pick(viewer, token, 3)).toThrow('This choice is unavailable.');
  presentation.pick(viewer, token, 1);
  expect(() => presentation.pick(viewer, token, 1)).toThrow('This choice is unavailable.');
  bench.advance(3.9);
  expect([outcome(bench), presentation.read(viewer)]).toEqual(['medic', { cursor: false, notice: 'Hello' }]);
  bench.advance(0.1);
  expect(presentation.read(viewer)).toBeUndefined();
});

const send = () => b('send_signal', { SIGNAL: 's' });
const onSignal = () => b('signal_received', { SIGNAL: 's' });
const forever = (DO: Plug) => b('repeat_while', { TEST: true, DO });
const nestedTemplates = Array.from({ length: 8 }).reduce<Plug>(
  (inner) => template('{1}'.repeat(300), inner),
  '',
);
test.each<[string, ...Parameters<typeof project>]>([
  ['an endless loop', [forever(out(1))]],
  ['signals that call each other', [send()], [onSignal(), send(), send()]],
  ['a loop that signals itself', [send()], [onSignal(), forever(send())]],
  ['a loop that signals a loop', [forever(send())], [onSignal(), b('repeat', { COUNT: 1000 })]],
  ['a value that takes for ever', [out(nestedTemplates)]],
])('%s is cut off with one problem, and other stacks go on', (_, stack, ...others) => {
  const { runtime } = start(stack, ...others, [b('player_spawn'), out('alive')]);
  expect(runtime.problems).toMatchObject([
    { script: 'Main', message: expect.stringContaining('Add a Wait block.') },
  ]);
  expect(runtime.inspect()).toEqual([{ variable: 'out', subject: 'World', value: 'alive' }]);
});

test('an endless loop spawns no more than a world can bear', () => {
  const spawn = b('spawn_character', { NAME: 'Bo', POSITION: at(0, 0, 0) });
  const count = out(b('list_count', { LIST: b('all_characters') }));
  const { runtime } = start([forever(spawn)], [b('player_spawn'), count]);
  expect(runtime.problems).toHaveLength(1);
  expect(runtime.inspect()[0]?.value).toBeLessThan(256);
});

test("a HUD binding's problem names its script tab", () => {
  const text = b('hud_text', { VALUE: broken() });
  const { runtime, viewer } = start([], [b('create_hud', { ITEMS: text }, {}, 'hud')]);
  runtime.hudStatus('hud', viewer, true);
  expect(runtime.problems).toMatchObject([{ script: 'Main', scriptId: 'main' }]);
});

const WAITS: Parameters<typeof project> = [
  [out(0), b('repeat', { COUNT: 600, DO: b('send_signal_data', { SIGNAL: 's', DATA: 2 }) })],
  [onSignal(), b('wait', { SECONDS: 1 }), change('out', b('signal_data'))],
];
test('more stacks can wait than one timer group holds', () => {
  const bench = start(...WAITS);
  bench.advance(0.95);
  expect(outcome(bench)).toBe(0);
  bench.advance(0.05);
  expect(outcome(bench)).toBe(1200);
});

test('the cases above use every block', () => {
  const projects = [
    ...VALUES.map(([, value, ...before]) => project([...before, out(value)])),
    ...EVENTS.map(([hat, value]) => project([], [hat, out(value)])),
    ...[ZONES, HUD, MENU, WAITS].map((stacks) => project(...(stacks as Parameters<typeof project>))),
    project([...EQUIP, send()]),
  ];
  const used = new Set(projects.flatMap(({ scripts }) => savedBlocks(scripts)).map(({ type }) => type));
  expect([LOGIC.blocks.size, [...LOGIC.blocks.keys()].filter((type) => !used.has(type))]).toEqual([130, []]);
});
