import * as Blockly from 'blockly/core';
import { expect, onTestFinished, test } from 'vitest';
import { setInstalledAddons } from '#content/packages/installedAddons.ts';
import { PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { type LogicScript, newLogicProject } from '#content/projects/logic/logicProject.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { LOGIC } from '#game/logic/blocks/catalogue.ts';
import { compileBlock } from '#game/logic/compiler/compileBlock.ts';
import { compileLogicProject } from '#game/logic/compiler/compileProject.ts';
import { logicDeclarations } from '#game/logic/compiler/declarations.ts';
import { validateLogicProject } from '#game/logic/compiler/readProject.ts';
import type { Check } from '#game/logic/language/slots.ts';
import {
  type Declarations,
  defineEditorBlocks,
  type ReferenceBlock,
  restoreIds,
  StackChecker,
} from './editorBlocks.ts';
import { refusalOf } from './misfits.ts';
import { logicPalette } from './palette.ts';

let declarations: Declarations = new Map();
defineEditorBlocks(() => declarations);
Blockly.Events.disable();

function newWorkspace(): Blockly.Workspace {
  const workspace = new Blockly.Workspace();
  workspace.connectionChecker = new StackChecker();
  return workspace;
}

function throughEditor(script: LogicScript): LogicScript {
  const workspace = newWorkspace();
  Blockly.serialization.workspaces.load(script.workspace, workspace);
  return { ...script, workspace: Blockly.serialization.workspaces.save(workspace) };
}

test.each(['capture', 'flow', 'scoring', 'signals'])(
  'the %s example, saved by Blockly, compiles to the same program',
  (kind) => {
    const project = logicExample(kind);
    const saved = validateLogicProject({ ...project, scripts: project.scripts.map(throughEditor) });
    expect(compileLogicProject(saved)).toEqual(compileLogicProject(project));
  },
);

test("the editor connects two blocks exactly when the compiler's type rules accept them", () => {
  const workspace = newWorkspace();
  const children = [...LOGIC.blocks.keys()].map((type) => workspace.newBlock(type));
  const program = compileLogicProject(logicExample('signals'));
  const fail = (reason: string): never => {
    throw new Error(reason);
  };
  function compilerAccepts(type: string, kind: 'value' | 'action', check: Check) {
    try {
      const compilation = { registry: LOGIC, program, shared: new Map(), ids: new Set<string>(), fail };
      compileBlock(compilation, { type, id: 'child' }, { kind, check, depth: 1, provided: [] });
    } catch (failure) {
      return !/does not fit|needs an (element|action) block/.test(reasonOf(failure));
    }
    return true;
  }
  const disagreements: string[] = [];
  for (const definition of LOGIC.blocks.values()) {
    const parent = workspace.newBlock(definition.type);
    const slots = LOGIC.args(definition, {}).map((arg) => ({
      connection: parent.getInput(arg.name)?.connection,
      check: definition.inputCheck?.(arg, {}) ?? arg.check,
    }));
    for (const { connection, check } of [
      ...slots,
      { connection: parent.nextConnection, check: definition.nextStatement },
    ]) {
      if (!connection) continue;
      const kind = connection.type === Blockly.INPUT_VALUE ? 'value' : 'action';
      for (const child of children) {
        const plug = kind === 'value' ? child.outputConnection : child.previousConnection;
        const connects = workspace.connectionChecker.canConnect(connection, plug, false);
        if (connects !== compilerAccepts(child.type, kind, check))
          disagreements.push(`${child.type} in ${parent.type}`);
      }
    }
  }
  expect(disagreements).toEqual([]);
});

test('a text template has one slot for each placeholder, and refuses too many', () => {
  const block = newWorkspace().newBlock('zb_format_text');
  const slotsAfter = (template: string) => {
    block.setFieldValue(template, 'TEMPLATE');
    return block.inputList.map(({ name }) => name).filter(Boolean);
  };
  expect(slotsAfter('{1} {2} {1}')).toEqual(['VALUE_1', 'VALUE_2']);
  expect(slotsAfter('{3} {1} {0}')).toEqual(['VALUE_3', 'VALUE_1']);
  expect(slotsAfter('{25}')).toEqual(['VALUE_3', 'VALUE_1']);
  expect(block.getFieldValue('TEMPLATE')).toBe('{3} {1} {0}');
});

test('a text template keeps its values while its text is retyped', () => {
  const text = { block: { type: 'zb_text' } };
  const saved = { type: 'zb_format_text', fields: { TEMPLATE: '{1}' }, inputs: { VALUE_1: text } };
  const block = Blockly.serialization.blocks.append(saved, newWorkspace());
  for (const typed of ['S', 'S{', 'S{1', 'S{1}']) block.setFieldValue(typed, 'TEMPLATE');
  expect(block.getInputTargetBlock('VALUE_1')?.type).toBe('zb_text');
});

test('a text template never takes back a value that it is plugged into itself', () => {
  const template = (inputs = {}) => ({ type: 'zb_format_text', fields: { TEMPLATE: '{1}' }, inputs });
  const saved = template({ VALUE_1: { block: template() } });
  const block = Blockly.serialization.blocks.append(saved, newWorkspace());
  const value = block.getInputTargetBlock('VALUE_1');
  block.setFieldValue('', 'TEMPLATE');
  value?.getInput('VALUE_1')?.connection?.connect(block.outputConnection as Blockly.Connection);
  block.setFieldValue('{1}', 'TEMPLATE');
  expect(block.getInputTargetBlock('VALUE_1')).toBeNull();
});

test('a block of an addon that cannot be built is left out, and the others stay', () => {
  const form = { category: 'Values', message0: 'Roll', args0: [], output: 'Number', value: () => 1 };
  const broken = { 'dice.place': { message0: 'Roll %1' }, 'dice.form': { settings: {} as never } };
  for (const [type, mistake] of Object.entries({ ...broken, 'dice.roll': {} }))
    LOGIC.define(type, { ...form, ...mistake }, 'dice');
  onTestFinished(() => LOGIC.removeOwner('dice'));
  defineEditorBlocks(() => declarations);
  expect(logicPalette(declarations, '', 'roll')).toEqual([{ kind: 'block', type: 'dice.roll' }]);
  expect(PACKAGE_ISSUES.map((issue) => issue.split('"')[1])).toEqual(Object.keys(broken));
});

test('a slot for an id says what is installed, on its block and on the text plugged in', () => {
  setInstalledAddons([{ provides: { vehicles: ['my-cars.taxi'] } }] as never);
  const saved = { type: 'zb_spawn_vehicle', inputs: { ID: { block: { type: 'zb_text' } } } };
  const block = Blockly.serialization.blocks.append(saved, newWorkspace());
  const hint =
    'Takes the ID of a vehicle or boat, as text.\nInstalled: my-cars.taxi, tank, heli, jet, rowboat';
  expect([block, ...block.getChildren(false)].map((shown) => shown.getTooltip())).toEqual([hint, hint]);
  expect(newWorkspace().newBlock('zb_text').getTooltip()).toBe('');
});

test.each([
  [
    'zb_zone_enter',
    'NAME',
    'zb_zone_named',
    'This slot takes text, not a zone. Use a text block with its name.',
  ],
  [
    'zb_give_item',
    'CHARACTER',
    'zb_player',
    'This slot takes a character, not a player. Put it into "Character of" first.',
  ],
  ['zb_wait', 'SECONDS', 'zb_boolean', 'This slot takes a number, not Yes or No.'],
  [
    'zb_position_of',
    'TARGET',
    'zb_number',
    'This slot takes a position, a zone, a character, a player or a world object, not a number.',
  ],
])('%s says why its slot refuses a block', (type, name, refused, reason) => {
  const workspace = newWorkspace();
  const slot = workspace.newBlock(type).getInput(name)?.connection as Blockly.Connection;
  expect(refusalOf(slot, workspace.newBlock(refused).outputConnection as Blockly.Connection)).toBe(reason);
});

test('a number field refuses what JSON has no form for', () => {
  const block = newWorkspace().newBlock('zb_number');
  for (const typed of ['7', 'Infinity', '-1e999']) block.setFieldValue(typed, 'VALUE');
  expect(block.getFieldValue('VALUE')).toBe(7);
});

test('a comparison disconnects a text when it stops testing for equality', () => {
  const text = { block: { type: 'zb_text' } };
  const saved = { type: 'zb_compare', fields: { OP: 'eq' }, inputs: { LEFT: text } };
  const block = Blockly.serialization.blocks.append(saved, newWorkspace());
  expect(block.getChildren(false)).toHaveLength(1);
  block.setFieldValue('gt', 'OP');
  expect(block.getChildren(false)).toHaveLength(0);
});

test('the palette finds a block by its text, and a reference from it shows its declaration, or that it is missing', () => {
  declarations = logicDeclarations(logicExample('scoring'));
  expect(logicPalette(declarations, '', 'signal with')).toEqual([
    { kind: 'block', type: 'zb_send_signal_data' },
  ]);
  const items = logicPalette(declarations, 'Teams', ' RED ');
  expect(items).toEqual([{ kind: 'block', type: 'zb_team', extraState: { ref: 'red' } }]);
  const block = Blockly.serialization.blocks.append(
    items[0] as { type: string },
    newWorkspace(),
  ) as ReferenceBlock;
  expect(block.getFieldValue('LABEL')).toBe('Red');
  declarations = new Map([['red', { id: 'red', type: 'zb_team', name: '' }]]);
  block.refreshName();
  expect(block.getFieldValue('LABEL')).toBe('Team');
  declarations = logicDeclarations(newLogicProject());
  block.refreshName();
  expect(block.getFieldValue('LABEL')).toBe('Missing team');
});

test('a copied declaration keeps its id only while no other block has it', () => {
  const saved = { type: 'zb_create_team', id: 'red', fields: { NAME: 'Red' } };
  const team = Blockly.serialization.blocks.append(saved, newWorkspace());
  const copy = Blockly.serialization.blocks.save(team, { saveIds: false });
  const existing: Declarations = new Map([['red', { id: 'red', type: 'zb_team', name: 'Red' }]]);
  expect(restoreIds({ blocks: [copy] }, new Map()).blocks[0]?.id).toBe('red');
  expect(restoreIds({ blocks: [copy] }, existing).blocks[0]?.id).toBeUndefined();
});
