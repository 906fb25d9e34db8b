// Captures placed objects as an assembly.
import { isPulse } from '#content/definitions/objects/signals.ts';
import {
  ASSEMBLY_FORMAT,
  type AssemblyConnection,
  type AssemblyDefinition,
  type AssemblyJoint,
} from '#content/documents/assembly.ts';
import { MAX_PARTS, validateAssembly } from '#content/documents/assemblyCheck.ts';
import { isPlacement } from '#content/documents/objectCheck.ts';
import { isWithin } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { ObjectSystem } from '../objectSystem.ts';
import type { ObjectHandle, ObjectRecord } from '../state/objectRecord.ts';
import { bodyOf } from '../state/pose.ts';
import { snapshot } from '../state/snapshot.ts';

export interface CaptureOptions {
  readonly label?: string;
  /** Defaults to the first object's position. */
  readonly origin?: Vector3Tuple;
  /** Whether links and joints to unselected objects are rejected or omitted. */
  readonly external?: 'reject' | 'omit';
}

/**
 * Keyed by the live record, so a lookup that gives undefined means that the object lies outside
 * the selection. The link and joint captures below rest on that.
 */
type PartIds = ReadonlyMap<ObjectRecord, string>;

/** Captures the objects' current state, with the links and joints among them. */
export function captureAssembly(
  objects: ObjectSystem,
  handles: readonly ObjectHandle[],
  { label = 'My assembly', origin, external = 'reject' }: CaptureOptions = {},
): AssemblyDefinition {
  // A repeated handle makes the set smaller than the list: [a, a] has size 1 but length 2 and is
  // refused. An empty selection fails on the lower bound, so there is a first part below.
  if (
    !Array.isArray(handles) ||
    new Set(handles).size !== handles.length ||
    !isWithin(handles.length, 1, MAX_PARTS)
  ) {
    throw new Error(`Select 1–${MAX_PARTS} distinct objects`);
  }
  // Only 'reject' turns strictness on below, so without this check a misspelt value from an
  // untyped caller would silently act as 'omit'.
  if (external !== 'reject' && external !== 'omit') {
    throw new Error('External connections must be reject or omit');
  }
  const records = handles.map((handle) => objects.require(handle));
  // Ids follow the order of the selection, counted from 1: the third handle becomes part-3.
  const ids: PartIds = new Map(records.map((record, index) => [record, `part-${index + 1}`]));
  const isStrict = external === 'reject';
  // Construction joints are not among the joints captured below. Strict mode therefore refuses
  // them even between two selected objects, while 'omit' leaves them out without a word.
  if (isStrict) refuseConstructionJoints(objects, records);

  const parts = records.map((record) => capturePart(record, ids.get(record)));
  // Part positions are stored relative to this point: a part at [3, 0, 2] with the origin [1, 0,
  // 2] is stored at [2, 0, 0]. By default the first part lands on [0, 0, 0].
  const middle = origin ?? parts[0]?.position;
  if (!isPlacement(middle)) throw new Error('Invalid assembly origin');
  // The result passes the same check that a restore applies to its input, so a capture that could
  // not be loaded again fails here.
  return validateAssembly({
    format: ASSEMBLY_FORMAT,
    formatVersion: 1,
    label,
    parts: parts.map((part) => ({
      ...part,
      position: part.position.map((at, axis) => at - (middle[axis] ?? 0)),
    })),
    connections: captureLinks(objects, ids, isStrict),
    joints: captureJoints(objects, ids, isStrict),
  });
}

function refuseConstructionJoints({ world }: ObjectSystem, records: readonly ObjectRecord[]): void {
  const bodies = new Set<unknown>(records.map(bodyOf));
  for (const joint of world.physics?.constructionJoints ?? []) {
    if (joint.isValid() && joint.constructionBodies?.some((body) => bodies.has(body))) {
      throw new Error(
        'The selection has a joint to a legacy prop; use external: omit to leave that connection out',
      );
    }
  }
}

function capturePart(record: ObjectRecord, id: string | undefined) {
  const { definition, position, rotation, on, health, frozen, released, damageable } = snapshot(record);
  const { door } = definition.components;
  // The lock can change during play, so the live value replaces the authored one. Spreading into
  // new objects leaves the record's own definition unchanged.
  const components = {
    ...definition.components,
    ...(record.door && { door: { ...(isRecord(door) && door), locked: record.door.locked } }),
  };
  return {
    id,
    position,
    rotation,
    definition: { ...definition, components },
    state: { on, health, frozen, released, damageable },
  };
}

function captureLinks({ links }: ObjectSystem, ids: PartIds, isStrict: boolean): AssemblyConnection[] {
  const inside: AssemblyConnection[] = [];
  for (const link of links.values()) {
    const from = ids.get(link.from);
    // Some links have no object as their target and so no 'to'. They count as leading outside,
    // whatever their source.
    const to = 'to' in link ? ids.get(link.to) : undefined;
    if (from && to && 'to' in link) {
      const { input, followsPower } = link;
      // The followsPower key is written only when it is set and the input is a pulse; otherwise it
      // is absent rather than false.
      inside.push({ from, to, input, ...(followsPower && isPulse(input) && { followsPower }) });
    } else if (isStrict && (from || to)) {
      // Reached when just one end is selected. Links with neither end in the selection are passed
      // over in both modes.
      throw new Error(
        'The selection connects to an outside object or map door. Include the object, disconnect it, or use external: omit',
      );
    }
  }
  return inside;
}

function captureJoints({ joints }: ObjectSystem, ids: PartIds, isStrict: boolean): AssemblyJoint[] {
  const inside: AssemblyJoint[] = [];
  for (const { from: first, to: second, type, anchorA, anchorB, axis, length } of joints.values()) {
    const from = ids.get(first);
    const to = ids.get(second);
    if (from && to) inside.push({ from, to, type, anchorA, anchorB, axis, length });
    else if (isStrict && (from || to)) throw new Error('The selection has a joint to an outside object');
  }
  return inside;
}
