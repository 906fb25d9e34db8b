import { GROUP_TYPES, SUBJECT_TYPES, slot, text } from '../language/slots.ts';
import { numeric } from '../language/values.ts';
import { type BlockTable, shapes } from './shapes.ts';

const { value, action, reference } = shapes('Variables', 1);
const TARGET = [slot('VARIABLE', 'Variable'), slot('SUBJECT', SUBJECT_TYPES)];

export const VARIABLE_BLOCKS: BlockTable = {
  zb_give: action(
    'Give %1 to %2',
    [text('NAME', 'New variable'), slot('SUBJECT', [...SUBJECT_TYPES, ...GROUP_TYPES])],
    (io) => io.rt.give(io.node.ref, io.get('SUBJECT')),
    { declaration: { reference: 'zb_variable', names: 'shared' } },
  ),
  zb_variable: reference('Variable', 'Variable'),
  zb_set: action('Set %1 for %2 to %3', [...TARGET, slot('VALUE', 'Value')], (io) =>
    io.rt.write(io.get('VARIABLE'), io.get('SUBJECT'), io.get('VALUE')),
  ),
  zb_change: action('Change %1 for %2 by %3', [...TARGET, slot('VALUE', 'Number')], (io) => {
    const [variable, subject] = [io.get('VARIABLE'), io.get('SUBJECT')];
    // A counter needs no first value.
    const value = numeric(io.rt.read(variable, subject) ?? 0);
    io.rt.write(variable, subject, numeric(value + numeric(io.get('VALUE'))));
  }),
  zb_value_of: value('Value of %1 for %2', TARGET, 'Value', (io) =>
    io.rt.read(io.get('VARIABLE'), io.get('SUBJECT')),
  ),
};
