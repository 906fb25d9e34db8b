// Turns the registry's block definitions into block types of the editor. Nothing here knows a block by name.
import * as Blockly from 'blockly/core';
import { reportContentIssue } from '#content/packages/installedPackages.ts';
import { locatedReason } from '#core/packageLocation.ts';
import { LOGIC } from '#game/logic/blocks/catalogue.ts';
import type { RegisteredBlock } from '#game/logic/language/blockDefinition.ts';
import { ENGINE } from '#game/logic/language/blockRegistry.ts';
import type { EditorBlock } from '#game/logic/language/editorBlock.ts';
import type { Declaration } from '#game/logic/language/program.ts';
import { outputChecks } from '#game/logic/language/slots.ts';
import { contentHint } from './contentHints.ts';

export type Declarations = ReadonlyMap<string, Declaration>;

/** A block that names a declaration. */
export interface ReferenceBlock extends Blockly.Block {
  ref: string | null;
  refreshName(): void;
}

export function withoutEvents(change: () => void): void {
  Blockly.Events.disable();
  try {
    change();
  } finally {
    Blockly.Events.enable();
  }
}

/** By default a stack connection without a check fits every other; the compiler wants both ends alike. */
export class StackChecker extends Blockly.ConnectionChecker {
  override doTypeChecks(a: Blockly.Connection, b: Blockly.Connection): boolean {
    const isStack = a.type === Blockly.NEXT_STATEMENT || a.type === Blockly.PREVIOUS_STATEMENT;
    return super.doTypeChecks(a, b) && !(isStack && !a.getCheck() !== !b.getCheck());
  }
}

/** The rows of a block, in the editor's JSON format. */
function rowsOf({
  message0,
  args0,
  message1,
  args1,
  reference,
  settings,
  socketMessage,
}: RegisteredBlock): object {
  if (reference) return { message0: '%1', args0: [{ type: 'field_label', name: 'LABEL', text: message0 }] };
  if (!settings) return { message0, args0, message1, args1 };
  const hidden = [...settings.map(({ field }) => field), { type: 'input_dummy', name: 'HUD_SETTINGS' }];
  return {
    message0: `${message0} %1 %2`,
    args0: [{ type: 'field_label', name: 'DISPLAY_NAME', text: '' }, { type: 'input_end_row' }],
    message1: socketMessage,
    args1: args0,
    message2: hidden.map((_, index) => `%${index + 1}`).join(' '),
    args2: hidden,
  };
}

/** A HUD element's settings stay on its block, but are edited on the HUD canvas. */
function hideSettings(block: Blockly.Block, kind: string): void {
  block.getInput('HUD_SETTINGS')?.setVisible(false);
  block.getField('NAME')?.setValidator((name: string) => {
    withoutEvents(() => block.setFieldValue(name === kind ? '' : name, 'DISPLAY_NAME'));
    return name;
  });
}

/** The editor's number field takes "Infinity", which a saved project can't hold. */
function refuseInfinity(block: Blockly.Block): void {
  for (const field of block.getFields()) {
    if (field instanceof Blockly.FieldNumber)
      field.setValidator((value) => (Number.isFinite(value) ? value : null));
  }
}

/** What belongs in the block's slot for an id, or in the one that it is plugged into. */
function idHint(block: Blockly.Block): string {
  const outer = block.outputConnection?.targetConnection;
  const argsOf = ({ type }: Blockly.Block) => LOGIC.get(type)?.args0 ?? [];
  const slots = outer
    ? argsOf(outer.getSourceBlock()).filter(({ name }) => name === outer.getParentInput()?.name)
    : [];
  const content = [...slots, ...argsOf(block)].find((arg) => arg.content)?.content;
  return content ? contentHint(content) : '';
}

const referenceMembers = ({ message0 }: RegisteredBlock, getDeclarations: () => Declarations) => ({
  saveExtraState(this: ReferenceBlock) {
    return { ref: this.ref ?? null };
  },
  loadExtraState(this: ReferenceBlock, { ref }: { ref?: unknown }) {
    this.ref = typeof ref === 'string' ? ref : null;
    this.refreshName();
  },
  refreshName(this: ReferenceBlock) {
    const declaration = getDeclarations().get(this.ref ?? '');
    const name = declaration ? declaration.name || message0 : `Missing ${message0.toLowerCase()}`;
    this.setFieldValue(name, 'LABEL');
  },
});

/** Copies, and blocks in the trash can, say which declaration they were. Saved projects don't. */
const declarationMembers = {
  saveExtraState(this: Blockly.Block, isCopy?: boolean) {
    return isCopy ? { declaration: this.id } : null;
  },
  loadExtraState() {},
};

function defineEditorBlock(definition: RegisteredBlock, getDeclarations: () => Declarations): void {
  const { type, category, event, layout, output, previousStatement, nextStatement } = definition;
  const form = {
    ...rowsOf(definition),
    previousStatement,
    nextStatement,
    output: output && outputChecks(output),
    colour: LOGIC.categories.get(category),
    inputsInline: !event && !layout,
  };
  Blockly.Blocks[type] = {
    init(this: Blockly.Block) {
      this.jsonInit(form);
      refuseInfinity(this);
      this.setTooltip(() => idHint(this));
      if (definition.settings) hideSettings(this, definition.message0);
      definition.editor?.(this as unknown as EditorBlock, Blockly);
    },
    ...(definition.reference && referenceMembers(definition, getDeclarations)),
    ...(definition.declaration && declarationMembers),
  };
}

/**
 * Gives the declarations among copied blocks back their ids if they were cut or deleted, since the blocks of every script
 * refer to them by these ids. Copies of those that still exist get new ones.
 */
export const restoreIds = <Copy>(copy: Copy, declarations: Declarations): Copy =>
  JSON.parse(JSON.stringify(copy), (_, value) => {
    const id = value?.extraState?.declaration;
    return id && !declarations.has(id) ? { ...value, id } : value;
  });

/** Leaves out the blocks of addons that can't be built, since the palette would fail with them. */
export function defineEditorBlocks(getDeclarations: () => Declarations): void {
  const trial = new Blockly.Workspace();
  for (const definition of LOGIC.blocks.values()) {
    const { type, owner } = definition;
    try {
      defineEditorBlock(definition, getDeclarations);
      if (owner !== ENGINE) trial.newBlock(type);
    } catch (failure) {
      LOGIC.blocks.delete(type);
      reportContentIssue(`Block "${type}" of addon:${owner} unavailable: ${locatedReason(failure)}`);
    }
  }
  trial.dispose();
}
