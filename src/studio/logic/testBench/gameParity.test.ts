// "Run test" must promise nothing that the game doesn't do: each action, after each event, has the same outcome in both.
import { expect, onTestFinished, test, vi } from 'vitest';
import { blockBuilders, type Plug } from '#content/projects/logic/blockBuilders.ts';
import { type SavedBlock, savedBlocks } from '#content/projects/logic/logicProject.ts';
import { ACTION_BLOCKS } from '#game/logic/blocks/actions.ts';
import type { LogicRuntime } from '#game/logic/runtime/createLogicRuntime.ts';
import type { World } from '#game/world/world.ts';
import { exported, projectOf } from '#testing/logicProjects.ts';
import { createTestWorld, type TestGame } from '#testing/testWorld.ts';
import { TestBench, TestInputs } from './testBench.ts';

const { block: b, ref, give, set, change, template, get, greater, when } = blockBuilders();
/** The player, also under events that only have a character. */
const player = () => b('value_of', { VARIABLE: ref('variable', 'player'), SUBJECT: b('world') });
const me = () => b('character_of', { PLAYER: player() });
const mine = (type: string, more: Readonly<Record<string, Plug>> = {}) =>
  b(type, { CHARACTER: me(), ...more });
const spot = () => b('position', { X: 20, Y: 0, Z: 20 });
const isThere = (TARGET: SavedBlock) =>
  greater(1, b('distance', { LEFT: b('position_of', { TARGET }), RIGHT: spot() }));
const npc = () => [b('spawn_character', { NAME: 'Bo', POSITION: spot() })];
const bo = (type: string, more: Readonly<Record<string, Plug>> = {}) =>
  b(type, { CHARACTER: b('spawned_entity'), ...more });
const write = (...values: Plug[]) =>
  set(
    'log',
    template(`{1} | ${values.map((_, index) => `{${index + 2}}`).join(' ')}`, get('log'), ...values),
  );
const join = (id: string, CHARACTER: SavedBlock) => b('assign_team', { CHARACTER, TEAM: ref('team', id) });

const ACTIONS: Readonly<Record<string, readonly SavedBlock[]>> = {
  nothing: [],
  kill: [mine('kill_character')],
  damage: [mine('damage_character', { AMOUNT: 30 })],
  'damage beyond health': [mine('damage_character', { AMOUNT: 130 })],
  'negative damage': [mine('damage_character', { AMOUNT: -5 })],
  suicide: [mine('damage_character', { AMOUNT: 100, ATTACKER: me() })],
  heal: [mine('damage_character', { AMOUNT: 30 }), mine('heal_character', { AMOUNT: 20 })],
  'negative healing': [mine('heal_character', { AMOUNT: -5 })],
  'set health': [mine('set_health', { AMOUNT: 40 })],
  'too much health': [mine('set_health', { AMOUNT: 400 })],
  'health below 0': [mine('set_health', { AMOUNT: -10 })],
  protect: [mine('protect_character', { PROTECTED: true }), mine('damage_character', { AMOUNT: 30 })],
  'kill the protected': [mine('protect_character', { PROTECTED: true }), mine('kill_character')],
  teleport: [mine('teleport_character', { POSITION: spot() }), write(isThere(me()))],
  'give and take': [mine('give_item', { ITEM: 'knife' }), mine('take_item', { ITEM: 'knife' })],
  'give nothing': [mine('give_item', { ITEM: ' ' })],
  loadout: [mine('equip_loadout', { LOADOUT: 'soldier' })],
  respawn: [b('respawn_player', { PLAYER: player() })],
  'respawn at a position': [b('respawn_player', { PLAYER: player(), POSITION: spot() })],
  'remove a player': [b('remove_entity', { ENTITY: me() })],
  'remove twice': [
    ...npc(),
    b('remove_entity', { ENTITY: b('spawned_entity') }),
    b('remove_entity', { ENTITY: b('spawned_entity') }),
  ],
  'an NPC kills': [...npc(), mine('damage_character', { AMOUNT: 100, ATTACKER: b('spawned_entity') })],
  'a death soon after a hit': [
    ...npc(),
    mine('damage_character', { AMOUNT: 10, ATTACKER: b('spawned_entity') }),
    mine('kill_character'),
  ],
  'friendly fire': [
    ...npc(),
    join('red', me()),
    join('red', b('spawned_entity')),
    mine('damage_character', { AMOUNT: 30, ATTACKER: b('spawned_entity') }),
    bo('damage_character', { AMOUNT: 30, ATTACKER: me() }),
    write(bo('health_of')),
  ],
  'a team against itself': [
    b('relationship', { LEFT: ref('team', 'red'), RIGHT: ref('team', 'red') }, { RELATION: 'hostile' }),
  ],
  'the dead': [
    ...npc(),
    bo('kill_character'),
    bo('heal_character', { AMOUNT: 50 }),
    bo('set_health', { AMOUNT: 50 }),
    bo('damage_character', { AMOUNT: 50 }),
    bo('teleport_character', { POSITION: spot() }),
    write(bo('health_of')),
  ],
  'everybody living': [...npc(), write(b('list_count', { LIST: b('all_characters') }))],
  objects: [
    b('spawn_object', { ID: 'engine.button', POSITION: spot() }),
    b('remove_entity', { ENTITY: b('spawned_entity') }),
    b('spawn_vehicle', { ID: 'tank', POSITION: spot() }),
    b('remove_entity', { ENTITY: b('spawned_entity') }),
  ],
  'rest heals': [
    mine('set_health', { AMOUNT: 50 }),
    b('wait', { SECONDS: 8 }),
    write(b('round', { VALUE: mine('health_of') })),
  ],
};

const killer = () => b('killer');
const killersPlayer = () => b('player_of', { CHARACTER: killer() });
/** What only the stacks of a death can do. */
const KILLER_ACTIONS: typeof ACTIONS = {
  'a point for the killer': [
    change('kills', 1, killersPlayer()),
    write('has', get('kills', killersPlayer())),
  ],
  revenge: [b('damage_character', { CHARACTER: killer(), AMOUNT: 100, ATTACKER: me() })],
  'respawn without a click': [b('wait', { SECONDS: 1 }), b('respawn_player', { PLAYER: player() })],
  'a killer who respawns': [
    b('kill_character', { CHARACTER: killer() }),
    b('respawn_player', { PLAYER: killersPlayer() }),
  ],
};

interface Event {
  readonly hat: SavedBlock;
  /** What starts it after the round has begun, in the game and on the bench. */
  readonly play?: (game: TestGame) => void;
  readonly send?: (bench: TestBench) => void;
}

/** The other player's hit. */
const hit =
  (damage: number) =>
  ({ world }: TestGame): void => {
    const { character } = world.join({ name: 'Other player' });
    world.player?.damage(damage, undefined, character);
  };
const sendHit =
  (health: number) =>
  (bench: TestBench): void => {
    bench.inputs.health = String(health);
    bench.send('hurt');
  };

const EVENTS: Readonly<Record<string, Event>> = {
  joining: { hat: b('player_joined') },
  spawning: { hat: b('player_spawn') },
  'a hit': { hat: b('damage_dealt'), play: hit(40), send: sendHit(60) },
  'low health': { hat: b('health_below', { LIMIT: 60 }), play: hit(40), send: sendHit(60) },
  'entering a zone': { hat: b('zone_enter', { NAME: 'Center' }), send: (bench) => bench.toggleZone() },
  'a death': { hat: b('player_death'), play: hit(160), send: sendHit(0) },
  'continuing after a death': {
    hat: b('death_continued'),
    play(game) {
      hit(160)(game);
      game.step(1.5);
      const { corpses, viewer } = game.world;
      if (viewer) corpses.continue(viewer, corpses.inspect(viewer)?.id ?? '');
    },
    send(bench) {
      sendHit(0)(bench);
      bench.preview.advance(1.5);
      bench.send('deathContinued');
    },
  },
};

const programs = Object.entries(EVENTS).flatMap(([event, { hat }], row) =>
  Object.entries(hat.type === 'zb_player_death' ? { ...ACTIONS, ...KILLER_ACTIONS } : ACTIONS).map(
    ([action, stack], column) => ({
      name: `${event}: ${action}`,
      event,
      project: projectOf(
        [
          [
            b('world_start'),
            give('log', 'Log'),
            set('log', ''),
            give('player', 'Player'),
            b('create_team', {}, { NAME: 'Red' }, 'red'),
          ],
          [b('character_death'), write('killed by', b('killer'))],
          [b('damage_dealt'), write('lost', b('damage_amount'), 'to', b('damage_attacker'))],
          [
            b('player_joined'),
            when(b('not', { VALUE: b('exists', { VALUE: player() }) }), set('player', b('player'))),
          ],
          [b('player_joined'), give('kills', 'Kills', b('player')), set('kills', 0, b('player'))],
          [hat, ...stack, write('done')],
        ],
        { id: `case-${row}-${column}`, kind: 'mode' },
      ),
    }),
  ),
);

function outcome(
  runtime: LogicRuntime | undefined,
  viewer: World['viewer'] | TestBench['preview']['viewer'],
) {
  const log = String(runtime?.inspect().find(({ variable }) => variable === 'Log')?.value);
  return {
    log: log.replaceAll(viewer?.name ?? '', 'me'),
    problems: runtime?.problems.map(({ message }) => message),
    health: Math.round(viewer?.character?.health ?? 0),
    alive: viewer?.character?.alive,
  };
}

/** Like the bench's. The player starts in it. */
const CENTER = {
  type: 'zone',
  properties: { name: 'Center' },
  position: [0, 1, 0],
  size: [10, 4, 10],
} as never;

test('no action is missing above', () => {
  const used = new Set(
    programs.flatMap(({ project }) => savedBlocks(project.scripts)).map(({ type }) => type),
  );
  // Nothing can be used on the bench.
  expect(Object.keys(ACTION_BLOCKS).filter((type) => !used.has(type))).toEqual(['zb_interacted_object']);
});

test('every action does the same in a game and on the test bench', async () => {
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warnings.mockRestore());
  const files = Object.assign({}, ...programs.map(({ project }) => exported(project)));
  const game = await createTestWorld({ files, mapData: { objects: [CENTER] } });
  const { world } = game;
  const played: Record<string, unknown> = {};
  const tested: Record<string, unknown> = {};
  for (const { name, event, project } of programs) {
    const { play, send } = EVENTS[event] ?? {};
    for (const participant of world.participants) if (!participant.local) world.leave(participant);
    world.reset({ mode: project.id });
    world.state = 'play';
    play?.(game);
    const seconds = /rest heals|without a click/.test(name) ? 9 : 0.5;
    game.step(seconds);
    played[name] = outcome((world.mode as { logic?: LogicRuntime }).logic, world.viewer);

    const bench = new TestBench(project, new TestInputs());
    bench.send('playerSpawn');
    send?.(bench);
    bench.preview.advance(seconds);
    tested[name] = outcome(bench.preview.runtime, bench.preview.viewer);
  }
  expect(tested).toEqual(played);
});
