import { assert } from '#core/checks.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import { checkVector, type Fields, hasId, isListOf } from './fieldChecks.ts';
import type { RigAnchor, RigDefinition, RigPart } from './vehicleSchema.ts';

const MAX_PARTS = 128;
const MAX_PART_NODES = 64;
const MAX_NODE_NAME_LENGTH = 256;

/** The axes of the parts that don't turn like wheels. */
const PART_AXES = new Map([
  ['turret', [0, 1, 0]],
  ['propeller', [0, 0, 1]],
]);

const isRigId = (id: string): boolean => /^[A-Za-z][\w-]{0,63}$/.test(id);
const idProblem = (id: string): string =>
  id === 'root' ? 'root is the vehicle itself' : `${id}: letters, digits, - and _, beginning with a letter`;
const isNodeName = (name: unknown): name is string =>
  typeof name === 'string' && name !== '' && name.length <= MAX_NODE_NAME_LENGTH;

/** Validates a rig and applies its defaults; throws on the first error. */
export function rigDefinition(value: unknown): RigDefinition {
  const given = fieldsOf(value);
  const parts = mapFields(fieldsOf(given.parts), rigPart);
  assert(Object.keys(parts).length <= MAX_PARTS, 'Too many moving vehicle parts');
  for (const [id, { parent }] of Object.entries(parts)) {
    assert(reachesRoot(parts, id), 'Vehicle part hierarchy is invalid', `the parent of ${id} is ${parent}`);
  }
  const anchors = mapFields(fieldsOf(given.anchors), (id, anchor) => rigAnchor(id, anchor, parts));
  const assigned = new Set<string>();
  for (const name of Object.values(parts).flatMap(({ nodes }) => nodes)) {
    assert(!assigned.has(name), `Model object is assigned to multiple moving parts: ${name}`);
    assigned.add(name);
  }
  return { parts, anchors };
}

const mapFields = <Entry>(
  fields: Fields,
  map: (id: string, value: unknown) => Entry,
): Record<string, Entry> =>
  Object.fromEntries(Object.entries(fields).map(([id, value]) => [id, map(id, value)]));

function rigPart(id: string, value: unknown): RigPart {
  assert(isRigId(id) && id !== 'root', 'Invalid vehicle part ID', idProblem(id));
  const { nodes, parent, pivot, axis } = fieldsOf(value);
  assert(isListOf(nodes, 1, MAX_PART_NODES) && nodes.every(isNodeName), `Choose model objects for ${id}`);
  return {
    nodes,
    // Checked by `reachesRoot`, once all parts are known.
    parent: (parent ?? 'root') as string,
    pivot: checkVector(pivot ?? [0, 0, 0], 'part pivot'),
    axis: checkVector(axis ?? PART_AXES.get(id) ?? [1, 0, 0], 'part axis'),
  };
}

function reachesRoot(parts: RigDefinition['parts'], start: string): boolean {
  const visited = new Set<string>();
  for (let id: unknown = start; id !== 'root'; id = parts[id]?.parent) {
    if (!hasId(parts, id) || visited.has(id)) return false;
    visited.add(id);
  }
  return true;
}

function rigAnchor(id: string, value: unknown, parts: RigDefinition['parts']): RigAnchor {
  const part = fieldsOf(value).part ?? 'root';
  assert(isRigId(id) && isRecord(value), 'Invalid vehicle anchor', idProblem(id));
  assert(
    part === 'root' || hasId(parts, part),
    'Invalid vehicle anchor',
    `there is no part ${part}, which ${id} names`,
  );
  return { part, position: checkVector(value.position ?? [0, 0, 0], 'anchor position') };
}
