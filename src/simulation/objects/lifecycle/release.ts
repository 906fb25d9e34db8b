// Detaches an object: a fixed body or a door leaf becomes a dynamic body.
import type { RigidBody } from '../../physics/engine.ts';
import { removeJoint } from '../../physics/jointHubs.ts';
import { createBody } from '../physics/body.ts';
import { removeJointsOf } from '../physics/joints.ts';
import { indexObject } from '../physics/solidEntry.ts';
import type { RuleContext } from '../state/eventContext.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import type { ObjectPhysics } from '../state/objectWorld.ts';
import { bodyOf, setPose } from '../state/pose.ts';
import { attachHitTarget } from './hitTarget.ts';
import { removeDoor } from './removeObject.ts';
import { createVisual } from './visual.ts';

export interface ReleaseContext {
  /** Makes the released object invulnerable. */
  readonly disableDamage?: boolean;
  /** The impulse that detached it, in N·s. */
  readonly impulse?: RuleContext['impulse'];
}

/** Returns false if the object was already released. */
export function releaseObject(
  objects: ObjectStore,
  record: ObjectRecord,
  { disableDamage = false, impulse }: ReleaseContext = {},
): boolean {
  const { world } = objects;
  const { physics } = world;
  if (impulse && ![impulse.x, impulse.y, impulse.z].every(Number.isFinite)) {
    throw new Error('Invalid object event context');
  }
  if (record.released) return false;
  if (record.definition.physics.mode === 'none') throw new Error('Release requires a physical object');
  const mounted = bodyOf(record);
  if (!physics?.ready || !mounted) throw new Error('Release requires working physics');

  removeJointsOf(objects, record);
  removeConstructionJoints(physics, mounted);
  const body = record.door ? detachDoorLeaf(objects, record, physics) : mounted;
  body.setBodyType(physics.R.RigidBodyType.Dynamic, true);
  record.released = true;
  if (disableDamage) record.damageable = false;
  if (impulse) body.applyImpulse(impulse, true);
  indexObject(world, record);
  objects.event(record, 'released');
  return true;
}

function removeConstructionJoints(physics: ObjectPhysics, body: RigidBody): void {
  const { constructionJoints } = physics;
  for (const joint of constructionJoints) {
    if (!joint.constructionBodies?.includes(body)) continue;
    removeJoint(physics, joint);
    constructionJoints.delete(joint);
  }
}

/** Replaces the door with a dynamic body at the leaf's current pose. */
function detachDoorLeaf(objects: ObjectStore, record: ObjectRecord, physics: ObjectPhysics): RigidBody {
  const { door } = record;
  if (door) setPose(record, door.pos.toArray(), [0, door.yaw, 0]);
  removeDoor(objects, record);
  const body = createBody(physics, record, 'dynamic');
  record.body = body;
  attachHitTarget(objects, record, body);
  createVisual(objects.world, record, { ownTextures: record.definition.asset !== undefined });
  return body;
}
