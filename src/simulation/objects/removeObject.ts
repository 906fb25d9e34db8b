import { removeJointsOf } from './joints.ts';
import { unlinkObject } from './links.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';
import { bodyOf } from './pose.ts';
import { removeSolid } from './solidEntry.ts';
import { hideObject } from './visual.ts';

export function removeObject(objects: ObjectKeeper, record: ObjectRecord): void {
  takeApart(objects, record);
  objects.world.mode?._runtime?.forget(record.handle);
  objects.event(record, 'removed');
}

/** Gives back all that an object has taken of its world, be it ever so little. */
export function takeApart(objects: ObjectKeeper, record: ObjectRecord): void {
  const { world, records, handles, behaviors } = objects;
  const { physics, replication } = world;
  behaviors.clear(record);
  unlinkObject(objects, record);
  removeJointsOf(objects, record);
  unhinge(objects, record);
  removeSolid(world, record);
  const body = bodyOf(record);
  if (body) physics?.rw.removeRigidBody(body);
  physics?.pruneConstructionJoints();
  hideObject(record, { ownTextures: record.definition.asset !== undefined });
  replication.untrack(record);
  records.delete(record.id);
  handles.delete(record.handle);
  record.removed = true;
}

/** The object is no door any more, and its leaf no obstacle. */
export function unhinge({ world: { doors } }: ObjectKeeper, record: ObjectRecord): void {
  const { door } = record;
  if (!door) return;
  if (doors.byId.get(door.id) === door) doors.remove(door.id);
  record.door = undefined;
}
