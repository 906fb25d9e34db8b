import fc from 'fast-check';
import { expect, test } from 'vitest';
import { blockBuilders } from '#content/projects/logic/blockBuilders.ts';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { logicProjectOutline, type SavedBlock } from '#content/projects/logic/logicProject.ts';
import { projectOf } from '#testing/logicProjects.ts';
import { draftHudLayouts } from '../language/hudLayout.ts';
import { compileLogicProject } from './compileProject.ts';
import { validateLogicProject } from './readProject.ts';

const { block: b, ref, give, template } = blockBuilders();
const onStart = (...blocks: SavedBlock[]) => [[b('world_start'), ...blocks]];
const wait = (SECONDS: SavedBlock | string | number = 1) => b('wait', { SECONDS });
const setting = (fields: object) => [b('launch_setting', {}, { NAME: 'A', ...fields })];
const teams = (count: number) =>
  Array.from({ length: count }, (_, n) => b('create_team', {}, { NAME: `t${n}` }));

test.each<[string, SavedBlock[][]]>([
  ['Add an event stack or a HUD before running the project.', []],
  ['Main — Connect each stack to an event block.', [[wait()]]],
  ['Main — This project has too many connected blocks.', onStart(...teams(101))],
  [
    'Main — A block is invalid or duplicated.',
    [[b('world_start', {}, {}, 'x')], [b('world_start', {}, {}, 'x')]],
  ],
  ['Main — A value does not fit its slot.', onStart(wait('text'))],
  ['Main — Wait seconds has an empty slot.', onStart(b('wait'))],
  ['Main — Enter a finite number.', onStart(wait(b('number', {}, { VALUE: '1' })))],
  ['Main — Choose a valid option.', onStart(b('if', { TEST: b('boolean', {}, { VALUE: 'maybe' }) }))],
  ['Main — Connect this block to a compatible slot.', onStart(b('wait', { SECONDS: [b('number'), wait()] }))],
  ['Main — An action slot needs an action block.', onStart(b('hud_text'))],
  ['Main — A HUD needs an element block here.', [[b('create_hud', { ITEMS: wait() })]]],
  ['Main — Killer belongs inside a death event.', onStart(give('v', 'v', b('killer')))],
  ['Main — Attacker cannot be used here.', onStart(give('v', 'v', b('damage_attacker')))],
  [
    'Main — A team, variable or HUD block refers to a deleted declaration.',
    onStart(give('v', 'v', ref('team', 'v'))),
  ],
  ['Main — Use text placeholders {1} through {24}.', onStart(b('send_signal', { SIGNAL: template('{25}') }))],
  ['Two Create team blocks use the name T0.', onStart(...teams(1), b('create_team', {}, { NAME: 'T0' }))],
  // A file may leave out a field that has its default.
  ['Two Create team blocks use the name New team.', onStart(b('create_team'), b('create_team'))],
  ['Declaration names must have 1 to 64 characters.', onStart(give('v', ' '))],
  ['A launch setting needs a lowercase ID and a label.', [setting({ ID: 'constructor' })]],
  ['The launch setting default must be between its minimum and maximum.', [setting({ MAX: 20 })]],
  ['Two launch settings use the ID setting', [setting({}), setting({ NAME: 'B' })]],
  ['This launch setting ID is reserved: logic', [...onStart(), setting({ ID: 'logic' })]],
])('refuses with: %s', (message, stacks) => {
  expect(() => compileLogicProject(projectOf(stacks, { kind: 'mode' }))).toThrow(
    expect.objectContaining({ message }),
  );
});

test.each<[string, SavedBlock[][]]>([
  ['a name that is taken', onStart(...teams(1), b('create_team', {}, { NAME: 't0' }, 'culprit'))],
  ['a blank name', onStart(give('culprit', ' '))],
  ['a bad launch setting', [[b('launch_setting', {}, { MAX: 0 }, 'culprit')]]],
  ['a launch setting in an addon', [...onStart(), [b('launch_setting', {}, {}, 'culprit')]]],
])('%s is blamed on its block', (_, stacks) => {
  expect(() => compileLogicProject(projectOf(stacks))).toThrow(
    expect.objectContaining({ scriptId: 'main', block: 'culprit' }),
  );
});

test.each<[string, object]>([
  ['Unsupported Logic Workshop project version.', { version: 2 }],
  ['The project name, ID or kind is invalid.', { kind: 'map' }],
  ['A project needs between 1 and 30 scripts.', { scripts: [] }],
  ['The project contains an invalid script tab.', { scripts: [{ id: 'a', name: ' ', workspace: {} }] }],
  ['Use a lowercase package ID with letters, numbers and hyphens.', { id: 'myLogic' }],
  [
    'Value slots use separate blocks.',
    projectOf(onStart({ ...b('wait'), inputs: { SECONDS: { shadow: b('number') } } })),
  ],
  [
    'This project uses the block "b.ring", which is not available. Install and enable the addon "b" first.',
    projectOf(onStart(b('b.ring'))),
  ],
])('refuses a file with: %s', (message, changes) => {
  expect(() => validateLogicProject({ ...projectOf(onStart()), ...changes })).toThrow(
    expect.objectContaining({ message }),
  );
});

test('a stack may be 101 blocks long, and Give blocks with one name share a variable', () => {
  const { stacks } = compileLogicProject(
    projectOf([...onStart(...teams(100)), ...onStart(give('a', 'Score'), give('b', ' score '))]),
  );
  expect(stacks[1]?.next?.next).toMatchObject({ id: 'b', ref: 'a' });
});

test("the editor's draft of a HUD is the compiled layout", () => {
  const project = logicExample('scoring');
  expect(draftHudLayouts(project)[0]?.layout).toEqual(compileLogicProject(project).huds[0]?.layout);
});

test('any mutation of a project gives a program or a sentence, never a crash', () => {
  const odd = fc.oneof(
    fc.jsonValue(),
    fc.constantFrom('__proto__', 'zb_if', 'zb_create_hud', 'red', { toString: 1 }, { block: 1 }),
  );
  const mutations = fc.array(fc.tuple(fc.nat(), odd), { minLength: 1, maxLength: 3 });
  const placesIn = (value: unknown): [Record<string, unknown>, string][] =>
    value && typeof value === 'object'
      ? Object.entries(value).flatMap(([key, child]) => [
          [value, key] as [Record<string, unknown>, string],
          ...placesIn(child),
        ])
      : [];
  const property = fc.property(fc.constantFrom('capture', 'scoring', 'flow'), mutations, (kind, changes) => {
    const project = structuredClone(logicExample(kind));
    const places = placesIn(project);
    for (const [n, value] of changes) {
      const [parent = {}, key = ''] = places[n % places.length] ?? [];
      parent[key] = value;
    }
    for (const read of [logicProjectOutline, validateLogicProject]) {
      try {
        read(project);
      } catch (failure) {
        expect((failure as Error).name, String(failure)).toBe('Error');
      }
    }
  });
  fc.assert(property, { numRuns: 400 });
});
