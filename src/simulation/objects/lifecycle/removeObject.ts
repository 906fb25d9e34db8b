import { removeJointsOf } from '../physics/joints.ts';
import { unindexObject } from '../physics/solidEntry.ts';
import { unlinkObject } from '../signals/links.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { bodyOf } from '../state/pose.ts';
import { disposeVisual } from './visual.ts';

export function removeObject(objects: ObjectStore, record: ObjectRecord): void {
  disposeObject(objects, record);
  objects.world.mode?._runtime?.forget(record.handle);
  objects.event(record, 'removed');
}

/** Releases all of an object's resources; safe on a partly created object. */
export function disposeObject(objects: ObjectStore, record: ObjectRecord): void {
  const { world, records, handles, behaviors } = objects;
  const { physics, replication } = world;
  behaviors.clear(record);
  unlinkObject(objects, record);
  removeJointsOf(objects, record);
  removeDoor(objects, record);
  unindexObject(world, record);
  const body = bodyOf(record);
  if (body) physics?.rw.removeRigidBody(body);
  physics?.pruneConstructionJoints();
  disposeVisual(record, { ownTextures: record.definition.asset !== undefined });
  replication.untrack(record);
  records.delete(record.id);
  handles.delete(record.handle);
  record.removed = true;
}

/** Removes the object's door, and with it the leaf's collision. */
export function removeDoor({ world: { doors } }: ObjectStore, record: ObjectRecord): void {
  const { door } = record;
  if (!door) return;
  if (doors.byId.get(door.id) === door) doors.remove(door.id);
  record.door = undefined;
}
