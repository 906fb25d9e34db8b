import { savedAt } from '#content/projects/logic/logicProject.ts';
import { assert } from '#core/checks.ts';
import type { BlockDefinition, BlockIo } from '../language/blockDefinition.ts';
import { body, dropdown, number, slot, text } from '../language/slots.ts';
import {
  displayText,
  interpolateText,
  MAX_TEMPLATE_SLOTS,
  TEMPLATE_FIELD,
  templateArguments,
  templateSlots,
} from '../language/textTemplate.ts';
import { boolean, equal, MAX_TEXT_LENGTH, numeric } from '../language/values.ts';
import { comparisonEditor, templateEditor } from './editorHooks.ts';
import { type BlockTable, shapes, yesNo } from './shapes.ts';

const [v1, v3, control] = [shapes('Values', 1), shapes('Values', 3), shapes('Control', 1)];
const pair = (type: string) => [slot('LEFT', type), slot('RIGHT', type)];
const TEST = slot('TEST', 'Boolean');
const OPERATOR = dropdown('OP', [
  ['>', 'gt'],
  ['<', 'lt'],
  ['=', 'eq'],
]);

const arithmetic = (
  message: string,
  operate: (left: number, right: number, io: BlockIo) => number,
  search?: string,
): BlockDefinition =>
  v3.value(
    message,
    pair('Number'),
    'Number',
    (io) => numeric(operate(numeric(io.get('LEFT')), numeric(io.get('RIGHT')), io)),
    search ? { palette: { search } } : {},
  );

function divide(left: number, right: number): number {
  assert(right !== 0, 'Cannot divide by zero.');
  return left / right;
}

/** Between whole numbers it is a whole number, both ends included. */
function randomBetween(left: number, right: number, { rt }: BlockIo): number {
  const [min, max] = [Math.min(left, right), Math.max(left, right)];
  const count = max - min + 1;
  const r = rt.random();
  return [min, max, count].every(Number.isSafeInteger)
    ? min + Math.floor(r * count)
    : min * (1 - r) + max * r;
}

function compare(io: BlockIo): boolean {
  const { OP } = io.fields;
  if (OP === 'eq') return equal(io.get('LEFT'), io.get('RIGHT'));
  const [left, right] = [numeric(io.get('LEFT')), numeric(io.get('RIGHT'))];
  return OP === 'gt' ? left > right : left < right;
}

const formatText = (io: BlockIo): string =>
  interpolateText(String(io.fields.TEMPLATE), (n) => displayText(io.rt.display(io.get(`VALUE_${n}`)))).slice(
    0,
    MAX_TEXT_LENGTH,
  );

export const VALUE_BLOCKS: BlockTable = {
  zb_number: v1.value('Number %1', [number('VALUE', 0)], 'Number', ({ fields }) => fields.VALUE),
  zb_text: v1.value('Text %1', [text('VALUE', '')], 'Text', ({ fields }) => fields.VALUE),
  zb_format_text: shapes('Values', 2).value('Text template %1', [TEMPLATE_FIELD], 'Text', formatText, {
    editor: templateEditor,
    args: (saved) => templateArguments(savedAt(saved, 'fields', 'TEMPLATE')),
    check(saved, fail) {
      if (templateSlots(savedAt(saved, 'fields', 'TEMPLATE')).some((n) => n > MAX_TEMPLATE_SLOTS))
        fail('Use text placeholders {1} through {24}.');
    },
  }),
  zb_boolean: v1.value('Yes/No %1', [yesNo('VALUE')], 'Boolean', ({ fields }) => fields.VALUE === 'yes'),
  zb_add: { ...arithmetic('%1 + %2', (left, right) => left + right), apiVersion: 1 },
  zb_subtract: arithmetic('%1 − %2', (left, right) => left - right, 'Subtract minus'),
  zb_multiply: arithmetic('%1 × %2', (left, right) => left * right, 'Multiply times'),
  zb_divide: arithmetic('%1 ÷ %2', divide, 'Divide division'),
  zb_min: arithmetic('Smaller of %1 and %2', (left, right) => Math.min(left, right), 'Minimum min'),
  zb_max: arithmetic('Larger of %1 and %2', (left, right) => Math.max(left, right), 'Maximum max'),
  zb_round: v3.value('Round %1', [slot('VALUE', 'Number')], 'Number', (io) =>
    Math.round(numeric(io.get('VALUE'))),
  ),
  zb_random_number: arithmetic('Random number from %1 to %2', randomBetween),
  zb_and: v3.value(
    '%1 and %2',
    pair('Boolean'),
    'Boolean',
    (io) => boolean(io.get('LEFT')) && boolean(io.get('RIGHT')),
  ),
  zb_or: v3.value(
    '%1 or %2',
    pair('Boolean'),
    'Boolean',
    (io) => boolean(io.get('LEFT')) || boolean(io.get('RIGHT')),
  ),
  zb_not: v3.value('Not %1', [slot('VALUE', 'Boolean')], 'Boolean', (io) => !boolean(io.get('VALUE'))),
  zb_compare: v1.value(
    '%1 %2 %3',
    [slot('LEFT', 'Number'), OPERATOR, slot('RIGHT', 'Number')],
    'Boolean',
    compare,
    {
      inputCheck: (_, { OP }) => (OP === 'eq' ? 'Value' : 'Number'),
      editor: comparisonEditor,
      palette: { search: 'Compare equals greater than less than = > <', fields: { OP: 'eq' } },
    },
  ),
  zb_exists: v1.value('%1 exists', [slot('VALUE', 'Value')], 'Boolean', (io) =>
    io.rt.actions.exists(io.get('VALUE')),
  ),
  zb_if: control.action('If %1 %2', [TEST, body('DO')], function* (io) {
    if (boolean(io.get('TEST'))) yield* io.steps('DO');
  }),
  zb_if_else: control.action('If %1 %2 Otherwise %3', [TEST, body('DO'), body('ELSE')], function* (io) {
    yield* io.steps(boolean(io.get('TEST')) ? 'DO' : 'ELSE');
  }),
};
