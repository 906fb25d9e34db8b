// Logic projects, exported, installed as folders and played in a real world.
import { expect, onTestFinished, test, vi } from 'vitest';
import { blockBuilders } from '#content/projects/logic/blockBuilders.ts';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import type { LogicProject } from '#content/projects/logic/logicProject.ts';
import type { Events } from '#core/events.ts';
import { V } from '#core/vector.ts';
import { LOGIC } from '#game/logic/blocks/catalogue.ts';
import type { LogicRuntime } from '#game/logic/runtime/createLogicRuntime.ts';
import { exported, projectOf } from '#testing/logicProjects.ts';
import { addonPackage } from '#testing/testContent.ts';
import { createTestWorld, type TestWorldOptions } from '#testing/testWorld.ts';

const { block: b, give, get, set, change, when } = blockBuilders();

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

test('Capture Point', async () => {
  const zone = {
    type: 'zone',
    properties: { name: 'Center' },
    position: [30, 1, 30],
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

test("an addon runs another addon's block", async () => {
  const definition =
    "{ category: 'Values', message0: 'Answer', args0: [], output: 'Number', value: () => 42 }";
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
      ],
    ]),
  );
  world.reset({ mode: 'empty' });
  expect([value('Rounds', 'Server'), world.factions.get('addon.my-logic.team.r{e}d')?.label]).toEqual([
    2,
    'Red',
  ]);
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
  player.damage(1);
  player.damage(1);
  expect(warnings.mock.calls).toEqual([
    ['Logic script my-logic, "Main" (on hurt, block remove): Use Kill for a player character.'],
  ]);
});
