// Logic projects, exported, installed as folders and played in a real world.
import { expect, onTestFinished, test, vi } from 'vitest';
import { HUD_DOCUMENT_STATUS } from '#content/definitions/ui/hudStatus.ts';
import { blockBuilders } from '#content/projects/logic/blockBuilders.ts';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import type { LogicProject, SavedBlock } from '#content/projects/logic/logicProject.ts';
import type { Events } from '#core/events.ts';
import { V } from '#core/vector.ts';
import { LOGIC } from '#game/logic/blocks/catalogue.ts';
import type { LogicRuntime } from '#game/logic/runtime/createLogicRuntime.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { exported, projectOf } from '#testing/logicProjects.ts';
import { addonPackage } from '#testing/testContent.ts';
import { createTestWorld, type TestWorldOptions } from '#testing/testWorld.ts';
import { createLogicMode } from '../logic.ts';

const { block: b, ref, give, get, set, change, list, when } = blockBuilders();

async function play(project: LogicProject, options: TestWorldOptions = {}) {
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warnings.mockRestore());
  const { id, kind } = project;
  const game = await createTestWorld({
    ...options,
    files: { ...exported(project), ...options.files },
    ...(kind === 'mode' && { mode: id }),
  });
  const logic = () =>
    (
      (kind === 'mode' ? game.world.mode : game.world.system(`${id}.logic`)) as unknown as {
        logic: LogicRuntime;
      }
    ).logic;
  const value = (name: string, of = 'World') => {
    expect(logic().problems).toEqual([]);
    return logic()
      .inspect()
      .find(({ variable, subject }) => variable === name && subject === of)?.value;
  };
  return { ...game, logic, value, warnings };
}

test('Signal example', async () => {
  expect((await play(logicExample('signals'))).value('Ready')).toBe(true);
});

test('Flow and Timers', async () => {
  const { step, value } = await play(logicExample('flow'));
  const totals = [2, 1, 1].map((seconds) => {
    step(seconds);
    return value('Total');
  });
  expect([...totals, value('Received total')]).toEqual([0, 3, 7, 7]);
});

test('Team Scoring', async () => {
  const { world, player, value } = await play(logicExample('scoring'));
  const other = world.join({ name: 'Bo' }).character;
  expect([player.team, other?.team]).toEqual(
    ['red', 'blue'].map((id) => `mode.team-scoring-example.team.${id}`),
  );
  other?.damage(1000, undefined, player);
  expect([value('Kill count', 'Red'), value('Kill count', 'Blue')]).toEqual([1, 0]);
});

test('Team Scoring keeps the sides even when players die, respawn and join', async () => {
  const { world, step } = await play(logicExample('scoring'));
  const [you] = world.participants;
  const bo = world.join({ name: 'Bo' });
  const dieAndReturn = (who = bo) => {
    who.character?.damage(1000);
    step(1.1);
    world.corpses.continue(who, world.corpses.inspect(who)?.id ?? '');
  };
  const sides = () =>
    world.participants.map(({ character, name }) => `${name}: ${character?.team.split('.').pop()}`);
  dieAndReturn();
  expect(sides()).toEqual(['You: red', 'Bo: blue']);
  dieAndReturn(you);
  dieAndReturn();
  expect(sides()).toEqual(['You: red', 'Bo: blue']);
  // Those of even sides alternate, NPCs don't count, and whoever left makes room.
  world.join({ name: 'Cy' });
  world.addCharacter({ team: 'mode.team-scoring-example.team.blue', shirt: 0 });
  const di = world.join({ name: 'Di' });
  expect(sides()).toEqual(['You: red', 'Bo: blue', 'Cy: red', 'Di: blue']);
  world.leave(di);
  world.join({ name: 'Ed' });
  expect(sides()).toEqual(['You: red', 'Bo: blue', 'Cy: red', 'Ed: blue']);
});

test('Capture Point', async () => {
  const zone = {
    type: 'zone',
    properties: { name: 'Center' },
    // Where the Map Workshop puts it on the ground.
    position: [30, 2.01, 30],
    size: [10, 4, 10],
  } as never;
  const { world, player, step, value, logic } = await play(logicExample('capture'), {
    mapData: { objects: [zone] },
    settings: { 'match-length': 5 },
  });
  player.placeOnGround(new V(30, 0, 30));
  step(1);
  player.placeOnGround(new V(0, 0, 0));
  step(1);
  expect([value('Center held by'), value('Score', 'Red'), value('Seconds left')]).toEqual(['Red', 1, 3]);
  step(3);
  expect(world.viewer && logic().presentation.read(world.viewer)?.notice).toBe('Red wins');
});

test('whoever passes zones between two steps enters and leaves each once, but not by teleport', async () => {
  const zone = (name: string, z: number) =>
    ({ type: 'zone', properties: { name }, position: [30, 1.5, z], size: [16, 3, 1] }) as never;
  const { player, step, value } = await play(
    projectOf([
      [b('world_start'), give('laps', 'Laps'), set('laps', 0)],
      ...['Line', 'Second line'].flatMap((NAME) => [
        [b('zone_enter', { NAME }), change('laps', 1)],
        [b('zone_leave', { NAME }), change('laps', 10)],
      ]),
      [
        b('zone_enter', { NAME: 'Portal' }),
        b('teleport_character', { CHARACTER: b('character'), POSITION: spot(30, -1.5) }),
      ],
    ]),
    { mapData: { objects: [zone('Line', 0), zone('Second line', 0.4), zone('Portal', 5)] } },
  );
  for (const z of [-2.4, -0.8, 1.2, 2.8, 4.8]) {
    player.placeOnGround(new V(30, 0, z));
    step();
  }
  step();
  expect([player.pos.z, value('Laps')]).toEqual([expect.closeTo(-1.5, 0), 22]);
});

test("an addon runs another addon's block", async () => {
  const definition = `new (class {
    category = 'Values'; message0 = 'Answer'; args0 = []; output = 'Number'; answer = 42;
    value() { return this.answer; }
  })()`;
  const source = `export default { id: 'zoracle', version: '1.0.0', provides: { logicBlocks: ['zoracle.answer'] },
    install(api) { api.logic.blocks.define('zoracle.answer', ${definition}); } };`;
  // The Studio has the block while it exports; the game must get it from the addon.
  LOGIC.define(
    'zoracle.answer',
    { category: 'Values', message0: '', args0: [], output: 'Number', value: () => 0 },
    'zoracle',
  );
  const playing = play(projectOf([[b('world_start'), give('v', 'v'), set('v', b('zoracle.answer'))]]), {
    files: addonPackage('zoracle', source),
  });
  LOGIC.removeOwner('zoracle');
  expect((await playing).value('v')).toBe(42);
});

test('a mode offers its launch settings before the package of another block is installed', () => {
  const setting = b('launch_setting', {}, { NAME: 'Length' });
  const project = projectOf([[b('world_start'), b('zoracle.ring')], [setting]], { kind: 'mode' });
  expect(createLogicMode(project).sessionFields).toMatchObject([{ id: 'setting', default: 30 }]);
});

test("an addon's teams reach the game, and only the server's variables outlast the round", async () => {
  const server = () => b('server');
  const { world, value } = await play(
    projectOf([
      [
        b('world_start'),
        b('create_team', {}, { NAME: 'Red' }, 'r{e}d'),
        give('rounds', 'Rounds', server()),
        when(
          b('exists', { VALUE: get('rounds', server()) }),
          change('rounds', 1, server()),
          set('rounds', 1, server()),
        ),
        give('first', 'First', server()),
      ],
      [
        b('player_joined'),
        when(
          b('not', { VALUE: b('exists', { VALUE: get('first', server()) }) }),
          set('first', b('player'), server()),
        ),
      ],
    ]),
  );
  world.reset({ mode: 'empty' });
  expect([value('Rounds', 'Server'), value('First', 'Server')]).toEqual([2, 'You']);
  expect(world.factions.get('addon.my-logic.team.r{e}d')?.label).toBe('Red');
});

test('blocks act on the world, and a failure is logged once', async () => {
  const at = () => b('position', { X: 20, Y: 0, Z: 20 });
  const it = (type: string, more = {}) => b(type, { CHARACTER: b('spawned_entity'), ...more });
  const { world, player, step, warnings } = await play(
    projectOf([
      [
        b('signal_received', { SIGNAL: 'go' }),
        b('spawn_vehicle', { ID: 'tank', POSITION: at() }),
        b('remove_entity', { ENTITY: b('spawned_entity') }),
        b('spawn_character', { NAME: b('signal_data'), POSITION: at() }),
        // Without pockets, a grenade lands on the ground. What the character already has isn't even dropped.
        ...['grenade', 'knife', 'knife', 'jeans'].map((ITEM) => it('give_item', { ITEM })),
        b('repeat', { COUNT: 20, DO: it('give_item', { ITEM: 'grenade' }) }),
        it('equip_loadout', { LOADOUT: 'soldier' }),
        it('give_item', { ITEM: 'knife' }),
        it('set_health', { AMOUNT: 40 }),
      ],
      [b('damage_dealt'), b('remove_entity', { ENTITY: b('character') }, {}, 'remove')],
    ]),
  );
  (world.events as Events<object> as Events<Record<string, unknown>>).emit('my-logic.logicSignal', {
    signal: ' go ',
    data: 'Bo',
  });
  step();
  const bo = world.characters.find(({ name }) => name === 'Bo');
  expect([world.vehicles.length, bo?.health, bo?.inv.weapons.melee?.id]).toEqual([0, 40, 'knife']);
  expect(world.pickups.list.map(({ items }) => items.map(({ id }) => id))).toEqual([['grenade']]);
  player.damage(1);
  player.damage(1);
  expect(warnings.mock.calls).toEqual([
    ['Logic script my-logic, "Main" (on hurt, block remove): Use Kill for a player character.'],
  ]);
});

const spot = (X: number, Z: number) => b('position', { X, Y: 0, Z });
/** Its middle is as high as the top of the crate beside it. */
const yard = {
  type: 'zone',
  properties: { name: 'Yard' },
  position: [20, 1.5, 10],
  size: [4, 3, 4],
} as never;
const crate = { type: 'block', position: [25, 0.5, 10] } as const;
const inYard = { POSITION: b('position_of', { TARGET: b('zone_named', { NAME: 'Yard' }) }) };

test.each([
  ['a mode respawns a player where it puts a joining one', 'mode', {}, undefined],
  ['an addon respawns a player where the mode puts a joining one', 'addon', {}, undefined],
  ['a player respawns at a position', 'mode', { POSITION: spot(20, -10) }, new V(20, 0, -10)],
  ['a player respawns on the floor of a zone', 'mode', inYard, new V(20, 0, 10)],
] as const)('%s, and the player keeps their variables', async (_, kind, plugs, expected) => {
  const me = () => b('player');
  const { world, player, step, value } = await play(
    projectOf(
      [
        [b('player_joined'), give('lives', 'Lives', me()), set('lives', 0, me())],
        [b('player_spawn'), change('lives', 1, me())],
        [b('player_death'), b('wait', { SECONDS: 5 }), change('lives', 10, me())],
        [b('death_continued'), b('respawn_player', { PLAYER: me(), ...plugs })],
      ],
      { kind },
    ),
    { mapData: { objects: [yard, crate] } },
  );
  const start = player.pos.clone();
  const [viewer] = world.participants;
  if (!viewer) throw new Error('Nobody joined');
  player.damage(1000);
  step(4);
  world.corpses.continue(viewer, world.corpses.inspect(viewer)?.id ?? '');
  step();
  expect([value('Lives', viewer.name), viewer.alive]).toEqual([2, true]);
  expect(viewer.character?.pos.distanceTo(expected ?? start)).toBeLessThan(1.5);
  step(1.1);
  expect(value('Lives', viewer.name)).toBe(12);
});

test("an addon equips players after their mode has, and respawns them with the mode's equipment", async () => {
  const { world, step, logic } = await play(
    projectOf([
      [b('player_spawn'), b('give_item', { ITEM: 'grenade', CHARACTER: b('character') })],
      [b('death_continued'), b('respawn_player', { PLAYER: b('player'), POSITION: spot(20, -10) })],
    ]),
    { mode: 'sandbox' },
  );
  const [viewer] = world.participants;
  if (!viewer) throw new Error('Nobody joined');
  const equipment = () => ['grenade', 'creatorTool'].map((id) => viewer.character?.inv.has(id));
  step();
  expect(equipment()).toEqual([true, true]);
  viewer.character?.damage(1000);
  step(2);
  world.corpses.continue(viewer, world.corpses.inspect(viewer)?.id ?? '');
  step();
  expect([viewer.alive, ...equipment(), logic().problems]).toEqual([true, true, true, []]);
  expect(viewer.character?.pos.distanceTo(new V(20, 0, -10))).toBeLessThan(1.5);
});

test('whoever has drowned has no health', async () => {
  const health = b('health_of', { CHARACTER: b('character') });
  const { world, player, value } = await play(
    projectOf([[b('player_death'), give('health', 'Health'), set('health', health)]], { kind: 'mode' }),
  );
  player.setState('drown');
  world.onCharacterDied(player);
  expect([player.health, value('Health')]).toEqual([100, 0]);
});

test('a spawned tank admits everyone, and a spawned switch stands on the ground', async () => {
  const { world, player, step } = await play(
    projectOf(
      [
        [
          b('world_start'),
          b('spawn_vehicle', { ID: 'tank', POSITION: spot(20, 20) }),
          b('spawn_object', { ID: 'engine.button', POSITION: spot(-20, 20) }),
        ],
      ],
      { kind: 'mode' },
    ),
  );
  step(1);
  const [button] = world.objects.all();
  expect(button && world.objects.inspect(button).position[1]).toBeCloseTo(0.15);
  expect((world.vehicles[0] as Vehicle | undefined)?.enter(player)).toBe(true);
});

test('vehicles that are spawned in one place can all be driven', async () => {
  const wall = { type: 'block', position: [9, 2, 0], size: [1, 4, 30] } as const;
  const post = { type: 'block', position: [5, 2, 3], size: [1, 4, 1] } as const;
  const spawns = Array.from({ length: 4 }, () => b('spawn_vehicle', { ID: 'tank', POSITION: spot(0, 0) }));
  const project = projectOf([[b('world_start'), ...spawns]], { kind: 'mode' });
  const { world, player, step } = await play(project, { mapData: { objects: [wall, post] } });
  step(1);
  for (const vehicle of world.vehicles as Vehicle[]) {
    const start = vehicle.pos.clone();
    expect(start.x).toBeLessThan(7);
    vehicle.enter(player);
    player.input.moveY = 1;
    step(2);
    expect(vehicle.pos.distanceTo(start)).toBeGreaterThan(3);
  }
});

test('a vehicle that replaces a destroyed one is spawned in its place', async () => {
  const spawn = () => b('spawn_vehicle', { ID: 'tank', POSITION: spot(0, 0) });
  const project = projectOf([[b('world_start'), spawn(), b('wait', { SECONDS: 1 }), spawn()]], {
    kind: 'mode',
  });
  const { world, step } = await play(project);
  step();
  (world.vehicles[0] as Vehicle).damage(10_000);
  step(1.1);
  expect(world.vehicles.map(({ pos }) => pos.x)).toEqual([0, 0].map((x) => expect.closeTo(x)));
});

test("clearing away the last round's things passes over those that are gone", async () => {
  const keep = () => set('things', b('list_add', { LIST: get('things'), ITEM: b('spawned_entity') }));
  const forEachThing = (...steps: SavedBlock[]) => b('for_each', { LIST: get('things'), DO: steps });
  const count = () => when(b('exists', { VALUE: b('list_item') }), change('left', 1));
  const { world, step, value } = await play(
    projectOf(
      [
        [
          b('world_start'),
          give('things', 'Things'),
          set('things', b('list_empty')),
          give('left', 'Left'),
          set('left', 0),
          b('spawn_vehicle', { ID: 'tank', POSITION: spot(0, 20) }),
          keep(),
          b('spawn_character', { NAME: 'Bo', POSITION: spot(20, 0) }),
          keep(),
          b('spawn_object', { ID: 'engine.button', POSITION: spot(-20, 20) }),
          keep(),
          b('wait', { SECONDS: 1 }),
          forEachThing(count()),
          forEachThing(b('remove_entity', { ENTITY: b('list_item') })),
          forEachThing(count()),
        ],
      ],
      { kind: 'mode' },
    ),
  );
  const { vehicles, actors } = (world.mode as GameMode).game;
  vehicles.remove(world.vehicles[0] as Vehicle);
  actors.remove(world.characters.find(({ name }) => name === 'Bo') as Character);
  step(1.1);
  expect([value('Left'), world.objects.all()]).toEqual([1, []]);
});

test('teleporting everybody passes over the dead, and takes people out of vehicles', async () => {
  const teleport = b('teleport_character', { CHARACTER: b('list_item'), POSITION: spot(10, 10) });
  const everybody = () => b('group_members', { GROUP: ref('group', 'all') });
  const { world, player, step, logic } = await play(
    projectOf(
      [
        [b('world_start'), b('create_group', {}, { NAME: 'All' }, 'all')],
        [b('player_spawn'), b('group_add', { MEMBER: b('character'), GROUP: ref('group', 'all') })],
        [b('player_death'), b('for_each', { LIST: everybody(), DO: teleport })],
      ],
      { kind: 'mode' },
    ),
  );
  const [bo, cy] = ['Bo', 'Cy'].map((name) => world.join({ name }).character);
  const car = world.addVehicle('tank', player.team, 0, new V(-20, 0, -20), 0) as Vehicle;
  expect(car.enter(player)).toBe(true);
  bo?.damage(1000);
  step();
  const isThere = [player, bo, cy].map((one) => one && one.pos.distanceTo(new V(10, 0, 10)) < 1);
  expect([isThere, logic().problems]).toEqual([[true, false, true], []]);
});

test('characters that spawn at one point gather around it', async () => {
  const spawn = b('spawn_character', { NAME: 'Bo', POSITION: spot(20, 0) });
  const { world, step } = await play(
    projectOf([[b('world_start'), b('repeat', { COUNT: 12, DO: spawn })]], { kind: 'mode' }),
  );
  step(2);
  const places = world.characters.filter(({ name }) => name === 'Bo').map(({ pos }) => pos);
  expect(places.length).toBe(12);
  // In a single row, they would stand up to 4 m away.
  for (const place of places) expect(place.distanceTo(new V(20, 0, 0))).toBeLessThan(2.5);
});

test('a player who never clicks comes back when a stack under their death says so', async () => {
  const respawn = b('respawn_player', { PLAYER: b('player'), POSITION: spot(20, -10) });
  const { world, player, step, logic } = await play(
    projectOf([[b('player_death'), b('wait', { SECONDS: 1 }), respawn]], { kind: 'mode' }),
  );
  // The sum of the steps until the end of the wait is less than a second by a rounding error.
  step(1);
  player.damage(1000);
  step(0.9);
  expect(world.viewer?.alive).toBe(false);
  step(0.2);
  expect([world.viewer?.alive, logic().problems]).toEqual([true, []]);
  expect(world.player?.pos.distanceTo(new V(20, 0, -10))).toBeLessThan(1.5);
});

test('respawning everybody passes over the living and those who have yet to continue', async () => {
  const everybody = b('group_members', { GROUP: ref('group', 'all') });
  const respawn = b('respawn_player', { PLAYER: b('list_item') });
  const { world, step, logic } = await play(
    projectOf(
      [
        [b('world_start'), b('create_group', {}, { NAME: 'All' }, 'all')],
        [b('player_joined'), b('group_add', { MEMBER: b('player'), GROUP: ref('group', 'all') })],
        [b('death_continued'), b('for_each', { LIST: everybody, DO: respawn })],
      ],
      { kind: 'mode' },
    ),
  );
  const [bo, cy] = ['Bo', 'Cy'].map((name) => world.join({ name }));
  cy?.character?.damage(1000);
  step(1.1);
  bo?.character?.damage(1000);
  if (cy) world.corpses.continue(cy, world.corpses.inspect(cy)?.id ?? '');
  expect([world.participants.map(({ alive }) => alive), logic().problems]).toEqual([[true, false, true], []]);
});

test('a HUD button teleports its player into a zone, which spawns an object that can be used', async () => {
  // An id as the block editor makes them.
  const button = 'B?x{7}`a|=;,/[+]#$%^';
  const zone = {
    type: 'zone',
    properties: { name: 'Goal' },
    position: [30, 1, 30],
    size: [6, 4, 6],
  } as never;
  const { world, player, step, value, logic } = await play(
    projectOf(
      [
        [b('create_hud', { ITEMS: b('hud_button', {}, {}, button) }, {}, 'hud')],
        [b('player_spawn'), b('show_hud', { HUD: ref('hud_ref', 'hud') }, { FOR: 'player', MODE: 'cursor' })],
        [
          b('hud_pressed', { BUTTON: ref('hud_button_ref', button) }),
          b('teleport_character', { CHARACTER: b('character'), POSITION: spot(30, 30) }),
          b('hide_hud', { HUD: ref('hud_ref', 'hud') }, { FOR: 'player' }),
        ],
        [
          b('zone_enter', { NAME: 'Goal' }),
          b('spawn_object', { ID: 'engine.button', POSITION: b('position', { X: 30, Y: 1.5, Z: 29 }) }),
          give('at', 'At'),
          set('at', b('position_of', { TARGET: b('spawned_entity') })),
        ],
        [b('object_used'), b('remove_entity', { ENTITY: b('interacted_object') })],
      ],
      { kind: 'mode' },
    ),
    { mapData: { objects: [zone] } },
  );
  const other = world.join({ name: 'Bo' });
  const press = () => world.command('hud.press', 'mode.my-logic.hud-1', button);
  press();
  step();
  expect([player.pos.x, player.pos.z, value('At')]).toEqual([30, 30, '30, 1.5, 29']);
  expect(press).toThrow('This HUD button is unavailable.');
  expect(world.status(other)[HUD_DOCUMENT_STATUS]).toMatchObject([{ cursor: true }]);

  player.yaw = 0;
  world.objects.interaction(player)?.run();
  step();
  expect([world.objects.all(), logic().problems]).toEqual([[], []]);
});

test('Escape closes a choice menu, but not one that brings a dead player back', async () => {
  const menu = () =>
    b('pick_one', { TITLE: 'Class', NAME: 'class', CHOICES: list('Medic'), AUDIENCE: b('player') });
  const { world, step, logic } = await play(
    projectOf(
      [
        [b('player_joined'), menu()],
        [
          b('death_continued'),
          menu(),
          b('wait', { SECONDS: 2 }),
          b('respawn_player', { PLAYER: b('player') }),
        ],
        [b('choice_made', { NAME: 'class' }), b('respawn_player', { PLAYER: b('player') })],
      ],
      { kind: 'mode' },
    ),
  );
  const [viewer] = world.participants;
  if (!viewer) throw new Error('Nobody joined');
  const choice = () => logic().presentation.read(viewer)?.choice;
  expect(choice()?.title).toBe('Class');
  world.command('hud.dismiss');
  expect(choice()).toBeUndefined();
  const dieAndDismiss = () => {
    viewer.character?.damage(1000);
    step(1.1);
    world.corpses.continue(viewer, world.corpses.inspect(viewer)?.id ?? '');
    world.command('hud.dismiss');
  };
  dieAndDismiss();
  world.command('hud.pick', 'mode.my-logic.overlay', choice()?.token, 0);
  expect(viewer.alive).toBe(true);
  step(3);
  // It closes if the mode brings them back before they choose.
  dieAndDismiss();
  expect(choice()?.title).toBe('Class');
  step(2.1);
  expect([viewer.alive, choice()]).toEqual([true, undefined]);
});

test('a vote of everybody covers the choice that brings a dead player back, but does not replace it', async () => {
  const menu = (NAME: string, AUDIENCE: SavedBlock) =>
    b('pick_one', { TITLE: NAME, NAME, CHOICES: list('Yes'), AUDIENCE });
  const { world, step, logic } = await play(
    projectOf(
      [
        [b('death_continued'), menu('Return', b('player'))],
        [b('choice_made', { NAME: 'Return' }), b('respawn_player', { PLAYER: b('player') })],
        [b('player_left'), menu('Vote', b('all_players'))],
      ],
      { kind: 'mode' },
    ),
  );
  const [viewer] = world.participants;
  if (!viewer) throw new Error('Nobody joined');
  const vote = () => world.leave(world.join({ name: 'Bo' }));
  const choice = () => logic().presentation.read(viewer)?.choice;
  const pick = () => world.command('hud.pick', 'mode.my-logic.overlay', choice()?.token, 0);
  vote();
  viewer.character?.damage(1000);
  step(1.1);
  world.corpses.continue(viewer, world.corpses.inspect(viewer)?.id ?? '');
  vote();
  vote();
  const titles = [choice()?.title];
  pick();
  titles.push(choice()?.title);
  pick();
  expect([titles, viewer.alive, choice()]).toEqual([['Vote', 'Return'], true, undefined]);
});

test('Escape closes a HUD with a cursor, but that of a dead player only once they live again', async () => {
  const show = () => b('show_hud', { HUD: ref('hud_ref', 'hud') }, { FOR: 'player', MODE: 'cursor' });
  const { world, step, logic } = await play(
    projectOf(
      [
        [b('create_hud', { ITEMS: b('hud_button', {}, {}, 'back') }, {}, 'hud')],
        [b('player_joined'), show()],
        [b('player_death'), show()],
        [
          b('hud_pressed', { BUTTON: ref('hud_button_ref', 'back') }),
          b('respawn_player', { PLAYER: b('player') }),
        ],
      ],
      { kind: 'mode' },
    ),
  );
  const [viewer] = world.participants;
  if (!viewer) throw new Error('Nobody joined');
  const isOpen = () => logic().hudStatus('hud', viewer)?.cursor ?? false;
  world.command('hud.dismiss');
  expect(isOpen()).toBe(false);
  viewer.character?.damage(1000);
  step(1.1);
  world.corpses.continue(viewer, world.corpses.inspect(viewer)?.id ?? '');
  world.command('hud.dismiss');
  expect(isOpen()).toBe(true);
  world.command('hud.press', 'mode.my-logic.hud-1', 'back');
  expect([viewer.alive, isOpen()]).toEqual([true, false]);
  viewer.character?.damage(1000);
  step();
  expect(isOpen()).toBe(true);
});

test('a kill counts for a player who has died and come back since the throw', async () => {
  const killer = b('player_of', { CHARACTER: b('killer') });
  const { world, player, step, value } = await play(
    projectOf(
      [
        [b('player_joined'), give('kills', 'Kills', b('player')), set('kills', 0, b('player'))],
        [b('player_death'), when(b('exists', { VALUE: b('killer') }), change('kills', 1, killer))],
        [b('death_continued'), b('respawn_player', { PLAYER: b('player') })],
      ],
      { kind: 'mode' },
    ),
  );
  const [viewer] = world.participants;
  if (!viewer) throw new Error('Nobody joined');
  player.damage(1000);
  step(1.1);
  world.corpses.continue(viewer, world.corpses.inspect(viewer)?.id ?? '');
  world.join({ name: 'Bo' }).character?.damage(1000, undefined, player);
  expect([viewer.character === player, value('Kills', viewer.name)]).toEqual([false, 1]);
  // Players aren't their own killers, not even with what their last body threw.
  world.friendlyFire = true;
  viewer.character?.damage(1000, undefined, player);
  expect([viewer.alive, value('Kills', viewer.name)]).toEqual([false, 1]);
});

test("a mode's waiting stacks outlive a player who leaves, but not the round", async () => {
  const server = () => b('server');
  const count = (by: number) => change('n', by, server());
  const { world, step, value, warnings } = await play(
    projectOf(
      [
        [
          b('world_start'),
          give('n', 'N', server()),
          when(b('not', { VALUE: b('exists', { VALUE: get('n', server()) }) }), set('n', 0, server())),
        ],
        [b('player_left'), count(1), b('wait', { SECONDS: 1 }), count(10)],
      ],
      { kind: 'mode' },
    ),
  );
  world.leave(world.join({ name: 'Bo' }));
  step(1.1);
  world.leave(world.join({ name: 'Cy' }));
  world.reset({ mode: 'my-logic' });
  world.state = 'play';
  step(1.1);
  expect([value('N', 'Server'), warnings.mock.calls]).toEqual([12, []]);
});
