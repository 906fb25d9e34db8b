// Validators for map objects and object groups.
import { isAssetId, isModelId } from '#content/definitions/ids.ts';
import { doorProperties } from '#content/definitions/objects/doors.ts';
import { isColor, isVector3Tuple } from '#core/checks.ts';
import { isQuarterTurn } from '#core/math.ts';
import { isRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { type MapObject, OBJECT_TYPES } from './mapDocument.ts';
import { validateMeshGeometry } from './meshGeometry.ts';

/** Letters, digits, ".", "_" and "-", beginning with a letter or a digit. */
export const isContentId = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9][\w.-]{0,127}$/.test(value);

/** A position in metres or Euler angles in radians, bounded far beyond any world's size. */
export const isPlacement = (value: unknown): value is Vector3Tuple =>
  isVector3Tuple(value, -100_000, 100_000);

/** A value truncated for an error message: a document may hold megabytes where a word is expected. */
export const truncateForMessage = (value: unknown): string =>
  (typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value)).slice(0, 128);

/** A cache of immutable geometry that has already been validated. */
export type CheckedGeometry = Pick<WeakSet<object>, 'has' | 'add'>;

/** Validates one map object; throws on the first error. */
export function validateObject(object: unknown, checked?: CheckedGeometry): asserts object is MapObject {
  if (!isRecord(object) || !isContentId(object.id)) {
    throw new Error('Invalid or unsupported world object: it needs an "id"');
  }
  if (!(OBJECT_TYPES as readonly unknown[]).includes(object.type)) {
    throw new Error(`Invalid or unsupported world object: "type" must be ${OBJECT_TYPES.join(', ')}`);
  }
  const { type, size, geometry } = object;
  if (type === 'point' || type === 'zone') {
    const name = isRecord(object.properties) ? object.properties.name : undefined;
    if (typeof name !== 'string' || name.trim() === '' || name.length > 64) {
      throw new Error('A place marker needs a name of 1 to 64 characters');
    }
  }
  // Only meshes and doors need geometry, but any object that has it is counted and rendered with it.
  if (type === 'mesh' || geometry !== undefined) {
    if (!(isRecord(geometry) && checked?.has(geometry))) {
      validateMeshGeometry(geometry);
      checked?.add(geometry);
    }
  }
  if (!isVector3Tuple(object.position)) {
    throw new Error('Invalid object transform: "position" must be [x, y, z]');
  }
  if (!isVector3Tuple(size) || size.some((extent) => extent <= 0 || extent > 10_000)) {
    throw new Error('Invalid object transform: "size" must be three lengths above 0 and up to 10000');
  }
  if (!Number.isFinite(object.yaw)) throw new Error('Invalid object transform: "yaw" must be a number');
  if (!isColor(object.color)) throw new Error('Invalid object color');
  if (type === 'prop' && !isAssetId(object.asset)) throw new Error('Prop needs a package asset ID');
  if (type === 'door') checkDoor(object, size);
}

function checkDoor(door: Record<string, unknown>, [width, height, depth]: readonly number[]): void {
  const { asset, model, modelScale, assetYaw, geometry } = door;
  if (asset !== undefined && !isAssetId(asset)) throw new Error('Door needs a valid package asset ID');
  if (model !== undefined && !isModelId(model)) throw new Error('Invalid door model ID');
  if (
    modelScale !== undefined &&
    !(model !== undefined && typeof modelScale === 'number' && modelScale > 0 && modelScale <= 100)
  ) {
    throw new Error('Invalid door model scale');
  }
  if ([asset, model, geometry].filter((appearance) => appearance !== undefined).length > 1) {
    throw new Error('Choose one door appearance');
  }
  if (assetYaw !== undefined && !isQuarterTurn(assetYaw)) {
    throw new Error('Door asset rotation must be a quarter turn');
  }
  doorProperties(door.properties);
  if ((width ?? 0) > 32 || (height ?? 0) > 32 || (depth ?? 0) > 2) {
    throw new Error('Door dimensions exceed the supported panel size');
  }
}

/** Validates a map's groups: each id has at most one parent, and there are no cycles. Throws on the first error. */
export function validateGroups(groups: unknown, objectIds: { has(id: string): boolean }): void {
  if (groups === undefined) return;
  if (!Array.isArray(groups) || groups.length > 50_000) throw new Error('Invalid object group list');
  const known = new Set<string>();
  for (const group of groups) {
    if (!isRecord(group) || !isContentId(group.id) || known.has(group.id)) {
      throw new Error('Invalid or duplicate group id');
    }
    const { id, label, members } = group;
    known.add(id);
    if (objectIds.has(id)) throw new Error(`Group id ${id} collides with an object id`);
    if (label !== undefined && !(typeof label === 'string' && label.length <= 128)) {
      throw new Error('Invalid group label');
    }
    if (!Array.isArray(members) || members.length < 2)
      throw new Error(`Group ${id} needs at least two members`);
  }
  const parents = new Map<string, string>();
  for (const { id, members } of groups) {
    for (const member of members) {
      if (!objectIds.has(member) && !known.has(member)) {
        throw new Error(`Group ${id} references unknown object ${truncateForMessage(member)}`);
      }
      if (parents.has(member)) throw new Error(`Object ${member} is in more than one group`);
      parents.set(member, id);
    }
  }
  // Cycle detection in linear time: each walk stops at a group that an earlier walk cleared.
  const rooted = new Set<string>();
  for (const { id } of groups) {
    const walked = new Set<string>();
    for (let at: string | undefined = id; at !== undefined && !rooted.has(at); at = parents.get(at)) {
      if (walked.has(at)) throw new Error('A group cannot contain itself');
      walked.add(at);
    }
    for (const group of walked) rooted.add(group);
  }
}
