import { assert } from '#core/checks.ts';
import type { Groups, Relation } from '../language/services.ts';
import { GroupReference } from '../language/values.ts';

interface Group {
  readonly members: Set<unknown>;
  readonly relations: Map<Group, Relation>;
}

/** A program's groups of characters and players. Members that stop existing drop out. */
export function createGroups(exists: (member: unknown) => boolean): Groups {
  const groups = new Map<GroupReference, Group>();
  const groupOf = (reference: unknown): Group => {
    const group = groups.get(reference as GroupReference);
    assert(group, 'Choose a group created by this project.');
    for (const member of group.members) if (!exists(member)) group.members.delete(member);
    return group;
  };
  return {
    create(name) {
      const reference = new GroupReference(name);
      groups.set(reference, { members: new Set(), relations: new Map() });
      return reference;
    },
    add(group, member) {
      const { members } = groupOf(group);
      assert(exists(member), 'Choose an existing character or player.');
      members.add(member);
    },
    remove: (group, member) => groupOf(group).members.delete(member),
    contains: (group, member) => groupOf(group).members.has(member),
    members: (group) => [...groupOf(group).members],
    of: (member) => [...groups.keys()].filter((group) => groupOf(group).members.has(member)),
    all: () => [...groups.keys()],
    relate(left, right, relation) {
      const [a, b] = [groupOf(left), groupOf(right)];
      assert(a !== b, 'Choose two different groups.');
      a.relations.set(b, relation);
      b.relations.set(a, relation);
    },
    relationship: (left, right) => groupOf(left).relations.get(groupOf(right)) ?? 'neutral',
  };
}
