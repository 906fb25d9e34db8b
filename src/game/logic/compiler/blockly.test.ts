import * as Blockly from 'blockly/core';
import { expect, test } from 'vitest';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { type LogicScript, savedBlocks } from '#content/projects/logic/logicProject.ts';
import { LOGIC } from '../blocks/catalogue.ts';
import { outputChecks } from '../language/slots.ts';
import { compileLogicProject } from './compileProject.ts';
import { validateLogicProject } from './readProject.ts';

/** Loads a tab into the real block editor, with blocks built from the registry's rows, and saves it again. */
function throughEditor(script: LogicScript): LogicScript {
  const saved = new Map(savedBlocks([script]).map((block) => [block.id, block]));
  for (const [type, definition] of LOGIC.blocks) {
    const { output, previousStatement, nextStatement, reference } = definition;
    const states = new WeakMap<object, unknown>();
    Blockly.Blocks[type] = {
      init(this: Blockly.Block) {
        const args0 = LOGIC.args(definition, saved.get(this.id) ?? {});
        const message0 = args0.map((_, index) => `%${index + 1}`).join(' ');
        this.jsonInit({
          message0,
          args0,
          previousStatement,
          nextStatement,
          output: output && outputChecks(output),
        });
      },
      ...(reference && {
        loadExtraState(this: object, extra: unknown) {
          states.set(this, extra);
        },
        saveExtraState(this: object) {
          return states.get(this);
        },
      }),
    };
  }
  const workspace = new Blockly.Workspace();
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
