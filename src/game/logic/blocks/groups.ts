import type { Relation } from '../language/services.ts';
import { slot, text } from '../language/slots.ts';
import { LogicList } from '../language/values.ts';
import { type BlockTable, declaredName, RELATION_FIELD, shapes } from './shapes.ts';

const { value, action, reference } = shapes('Groups', 4);
const MEMBER = slot('MEMBER', ['Character', 'Player']);
const GROUP = slot('GROUP', 'Group');
const PAIR = [slot('LEFT', 'Group'), slot('RIGHT', 'Group')];

export const GROUP_BLOCKS: BlockTable = {
  zb_create_group: action(
    'Create group %1',
    [text('NAME', 'New group')],
    (io) => io.rt.createGroup(io.node.id, declaredName(io)),
    {
      declaration: { reference: 'zb_group', names: 'unique' },
    },
  ),
  zb_group: reference('Group', 'Group', ({ rt, node }) => rt.group(node.ref)),
  zb_all_groups: value('All groups', [], 'List', ({ rt }) => new LogicList(rt.groups.all())),
  zb_group_add: action('Add %1 to group %2', [MEMBER, GROUP], (io) =>
    io.rt.groups.add(io.get('GROUP'), io.get('MEMBER')),
  ),
  zb_group_remove: action('Remove %1 from group %2', [MEMBER, GROUP], (io) =>
    io.rt.groups.remove(io.get('GROUP'), io.get('MEMBER')),
  ),
  zb_group_members: value(
    'Members of %1',
    [GROUP],
    'List',
    (io) => new LogicList(io.rt.groups.members(io.get('GROUP'))),
  ),
  zb_groups_of: value(
    'Groups of %1',
    [MEMBER],
    'List',
    (io) => new LogicList(io.rt.groups.of(io.get('MEMBER'))),
  ),
  zb_in_group: value('%1 is in group %2', [MEMBER, GROUP], 'Boolean', (io) =>
    io.rt.groups.contains(io.get('GROUP'), io.get('MEMBER')),
  ),
  zb_group_relationship: action('Set relationship between %1 and %2 to %3', [...PAIR, RELATION_FIELD], (io) =>
    io.rt.groups.relate(io.get('LEFT'), io.get('RIGHT'), io.fields.RELATION as Relation),
  ),
  zb_group_relation: value('Relationship between %1 and %2', PAIR, 'Text', (io) =>
    io.rt.groups.relationship(io.get('LEFT'), io.get('RIGHT')),
  ),
};
