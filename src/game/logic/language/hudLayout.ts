// Turns a tree of HUD element blocks into a HUD document and its live bindings.
import {
  HUD_ELEMENT_DEFAULTS,
  HUD_FLOWS,
  HUD_PLACEMENTS,
  HUD_WIDGETS,
  type HudDocument,
  type HudWidget,
  normalizeHudDocument,
} from '#content/definitions/ui/hudDocument.ts';
import { type LogicProject, savedAt, topBlocks } from '#content/projects/logic/logicProject.ts';
import { assert } from '#core/checks.ts';
import type { HudSetting } from './blockDefinition.ts';
import type { CompiledHud, LogicNode, LogicStack } from './program.ts';
import { type BlockArg, dropdown, number, text } from './slots.ts';

export const HUD_BLOCK_KINDS: ReadonlyMap<string, HudWidget> = new Map(
  HUD_WIDGETS.map((kind) => [`zb_hud_${kind}`, kind]),
);
/** The property that each slot of an element binds. */
const HUD_PROPERTY_FIELDS = { VALUE: 'value', MAX: 'max', VISIBLE: 'visible', INK: 'color' };
const MAX_PANEL_DEPTH = 12;

export const titleCase = (value: string): string =>
  value.replaceAll('-', ' ').replace(/\b\w/g, (letter) => letter.toUpperCase());

const choice = (name: string, values: readonly string[]): BlockArg =>
  dropdown(
    name,
    values.map((value) => [titleCase(value), value]),
  );
const setting = (key: string, label: string, field: BlockArg): HudSetting => ({ key, label, field });

const KIND_SETTINGS: Partial<Record<HudWidget, HudSetting[]>> = {
  panel: [
    setting('flow', 'Layout', choice('FLOW', HUD_FLOWS)),
    setting('gap', 'Gap', number('GAP', 6, 0, 80)),
  ],
  text: [setting('align', 'Align', choice('ALIGN', ['center', 'left', 'right']))],
  image: [setting('source', 'Image path', text('SOURCE', ''))],
};

export function hudElementSettings(kind: HudWidget): HudSetting[] {
  const { width, height, color } = HUD_ELEMENT_DEFAULTS[kind];
  return [
    setting('label', 'Name', text('NAME', titleCase(kind))),
    setting('anchor', 'Anchor', choice('ANCHOR', HUD_PLACEMENTS)),
    setting('x', 'X', number('X', 0, -1280, 1280)),
    setting('y', 'Y', number('Y', 0, -720, 720)),
    setting('z', 'Layer', number('Z', 0, -100, 100)),
    setting('width', 'Width', number('WIDTH', width, 12, 1280)),
    setting('height', 'Height', number('HEIGHT', height, 12, 720)),
    setting('color', 'Color', text('COLOR', color)),
    ...(KIND_SETTINGS[kind] ?? []),
  ];
}

type Link<Block> = (block: Block) => Block | undefined;

/** Walks compiled or saved blocks. `child` returns a block's first element, `next` the block below it. */
function hudLayout<Block>(root: Block, child: Link<Block>, next: Link<Block>): HudDocument {
  const childrenOf = (parent: Block, depth: number): object[] => {
    const elements: object[] = [];
    for (let block = child(parent); block; block = next(block)) {
      assert(depth <= MAX_PANEL_DEPTH, 'A HUD supports up to 12 levels of panels.');
      const kind = HUD_BLOCK_KINDS.get(savedAt(block, 'type') as string);
      if (!kind) continue;
      const fields = savedAt(block, 'fields');
      const settings = hudElementSettings(kind).map(({ key, field }) => [key, savedAt(fields, field.name)]);
      elements.push({
        id: savedAt(block, 'id'),
        kind,
        ...Object.fromEntries(settings),
        children: childrenOf(block, depth + 1),
      });
    }
    return elements;
  };
  return normalizeHudDocument({ name: savedAt(root, 'fields', 'NAME'), children: childrenOf(root, 0) });
}

export function compileHud(root: LogicStack): CompiledHud {
  const layout = hudLayout<LogicNode>(
    root,
    ({ inputs }) => inputs.ITEMS,
    ({ next }) => next,
  );
  const { script, scriptId } = root;
  const hud: CompiledHud = { id: root.id, script, scriptId, layout, bindings: [], repeated: [] };
  const visit = (element: LogicNode | undefined): void => {
    if (!element) return;
    const { id, type, inputs } = element;
    const isBar = HUD_BLOCK_KINDS.get(type) === 'bar';
    for (const [name, property] of Object.entries(HUD_PROPERTY_FIELDS)) {
      const value = inputs[name];
      if (value) hud.bindings.push({ id, property, value, isBar });
    }
    if (inputs.LIST) hud.repeated.push({ id, list: inputs.LIST, row: inputs.ROW });
    visit(inputs.ITEMS);
    visit(element.next);
  };
  visit(root.inputs.ITEMS);
  return hud;
}

/** The layouts of a project that need not compile, for the editor's canvas. `script` is the tab's id. */
export const draftHudLayouts = ({
  scripts,
}: LogicProject): { id: string; script: string; layout: HudDocument }[] =>
  scripts.flatMap((script) =>
    topBlocks(script)
      .filter((block) => savedAt(block, 'type') === 'zb_create_hud')
      .map((root) => ({
        id: String(savedAt(root, 'id')),
        script: script.id,
        layout: hudLayout(
          root,
          (block) => savedAt(block, 'inputs', 'ITEMS', 'block'),
          (block) => savedAt(block, 'next', 'block'),
        ),
      })),
  );
