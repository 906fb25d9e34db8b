// How the blocks whose slots depend on their fields behave in the block editor.
import type { BlockDefinition } from '../language/blockDefinition.ts';
import type { EditorBlock, EditorConnection, EditorLibrary } from '../language/editorBlock.ts';
import { MAX_TEMPLATE_SLOTS, templateSlots } from '../language/textTemplate.ts';

const MAX_TEMPLATE_LENGTH = 1000;
const PLUS_ICON = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 20"><circle cx="10" cy="10" r="9" fill="#fff4"/><path d="M10 5.5v9M5.5 10h9" stroke="#fff" stroke-width="2" stroke-linecap="round"/></svg>',
)}`;

/** Keeps one slot for each placeholder, and adds the button that inserts the next. */
export function templateEditor(block: EditorBlock, { FieldImage }: EditorLibrary): void {
  const insertValue = (): void => {
    const template = String(block.getFieldValue('TEMPLATE'));
    const used = templateSlots(template);
    let free = 1;
    while (used.includes(free)) free++;
    block.setFieldValue(`${template}{${free}}`, 'TEMPLATE');
  };
  block.setTooltip(
    'Type your text and use + to insert a value. Move a placeholder like {1} anywhere in the text.',
  );
  block.inputList[0]?.appendField(new FieldImage(PLUS_ICON, 20, 20, 'Insert value', insertValue));
  /** What was connected to removed slots. It returns with its placeholder, which retyping the text removes for a moment. */
  const loose = new Map<string, EditorConnection | null | undefined>();
  block.getField('TEMPLATE')?.setValidator((template) => {
    const numbers = templateSlots(template);
    if (template.length > MAX_TEMPLATE_LENGTH || numbers.some((n) => n > MAX_TEMPLATE_SLOTS)) return null;
    const wanted = new Map(numbers.map((n) => [`VALUE_${n}`, `{${n}}`]));
    for (const { name, connection } of [...block.inputList]) {
      if (!name.startsWith('VALUE_') || wanted.has(name)) continue;
      loose.set(name, connection?.targetConnection);
      block.removeInput(name);
    }
    for (const [name, label] of wanted) {
      if (!block.getInput(name)) {
        const { connection } = block.appendValueInput(name).setCheck('Value').appendField(label);
        const value = loose.get(name);
        // By now the template may be plugged into that value's own block.
        const isFree = value && !value.disposed && !value.targetConnection;
        if (isFree && value.getSourceBlock() !== block.getRootBlock()) connection?.connect(value);
      }
      block.moveInputBefore(name, null);
    }
    return template;
  });
}

/** Lets the slots' checks follow the operator. */
export function comparisonEditor(this: BlockDefinition, block: EditorBlock): void {
  block.getField('OP')?.setValidator((OP) => {
    for (const arg of this.args0) block.getInput(arg.name)?.setCheck(this.inputCheck?.(arg, { OP }));
    return OP;
  });
}
