import { assert } from '#core/checks.ts';
import type { BlockIo } from '../language/blockDefinition.ts';
import { slot } from '../language/slots.ts';
import { equal, LogicList, list, numeric } from '../language/values.ts';
import { type BlockTable, shapes } from './shapes.ts';

const { value } = shapes('Lists', 3);
const [LIST, ITEM, INDEX] = [slot('LIST', 'List'), slot('ITEM', 'Value'), slot('INDEX', 'Number')];

const itemsOf = (io: BlockIo): readonly unknown[] => list(io.get('LIST'));
/** Scripts count from 1. */
const indexOf = (io: BlockIo): number => Math.floor(numeric(io.get('INDEX'))) - 1;

function withoutItem(io: BlockIo): LogicList {
  const [items, index] = [itemsOf(io), indexOf(io)];
  assert(index >= 0 && index < items.length, 'There is no item at this position in the list.');
  return new LogicList(items.toSpliced(index, 1));
}

function randomItem(io: BlockIo): unknown {
  const items = itemsOf(io);
  return items[Math.floor(io.rt.random() * items.length)];
}

export const LIST_BLOCKS: BlockTable = {
  zb_list_empty: value('Empty list', [], 'List', () => new LogicList([])),
  zb_list_add: value(
    'List %1 with %2 added',
    [LIST, ITEM],
    'List',
    (io) => new LogicList([...itemsOf(io), io.get('ITEM')]),
  ),
  zb_list_remove: value('List %1 without item %2', [LIST, INDEX], 'List', withoutItem, {
    palette: { search: 'Remove item' },
  }),
  zb_list_count: value('Count of %1', [LIST], 'Number', (io) => itemsOf(io).length),
  zb_list_contains: value('List %1 contains %2', [LIST, ITEM], 'Boolean', (io) => {
    const [items, wanted] = [itemsOf(io), io.get('ITEM')];
    return items.some((item) => equal(item, wanted));
  }),
  zb_list_at: value('Item %1 in list %2', [INDEX, LIST], 'Value', (io) => itemsOf(io)[indexOf(io)]),
  zb_list_random: value('Random item from %1', [LIST], 'Value', randomItem, {
    palette: { search: 'Pick random item' },
  }),
};
