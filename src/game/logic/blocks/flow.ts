import { body, slot } from '../language/slots.ts';
import { boolean, list, numeric } from '../language/values.ts';
import { type BlockTable, shapes } from './shapes.ts';

const { action } = shapes('Control', 3);

export const FLOW_BLOCKS: BlockTable = {
  zb_wait: action('Wait %1 seconds', [slot('SECONDS', 'Number')], function* (io) {
    yield io.rt.wait(numeric(io.get('SECONDS')));
  }),
  zb_repeat: action('Repeat %1 times %2', [slot('COUNT', 'Number'), body('DO')], function* (io) {
    for (let left = Math.floor(numeric(io.get('COUNT'))); left > 0; left--) {
      io.step();
      yield* io.steps('DO');
    }
  }),
  zb_repeat_while: action('Repeat while %1 %2', [slot('TEST', 'Boolean'), body('DO')], function* (io) {
    while (boolean(io.get('TEST'))) {
      io.step();
      yield* io.steps('DO');
    }
  }),
  zb_for_each: action(
    'For each item in %1 %2',
    [slot('LIST', 'List'), { ...body('DO'), provides: ['listItem'] }],
    function* (io) {
      for (const item of list(io.get('LIST'))) {
        io.step();
        yield* io.steps('DO', { item });
      }
    },
  ),
  zb_list_item: shapes('Lists', 3).member(
    'Current item',
    'Value',
    'item',
    'listItem',
    'Current item belongs inside a For each loop or a HUD list row.',
  ),
};
