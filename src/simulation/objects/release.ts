// Breaks an object loose: a fixed mounting or the leaf of a door becomes one free body.

import type { RigidBody } from '../physics/engine.ts';
import { createBody } from './body.ts';
import type { RuleContext } from './eventContext.ts';
import { makeTarget } from './hitTarget.ts';
import { removeJointsOf } from './joints.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';
import type { ObjectPhysics } from './objectWorld.ts';
import { bodyOf, setPose } from './pose.ts';
import { unhinge } from './removeObject.ts';
import { indexSolid } from './solidEntry.ts';
import { showObject } from './visual.ts';

export interface ReleaseContext {
  /** What is left can't be harmed any more. */
  readonly disableDamage?: boolean;
  /** Newton seconds, from whatever broke it loose. */
  readonly impulse?: RuleContext['impulse'];
}

/** Answers false when the object had broken loose before. */
export function releaseObject(
  objects: ObjectKeeper,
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
  const body = record.door ? takeOffHinges(objects, record, physics) : mounted;
  body.setBodyType(physics.R.RigidBodyType.Dynamic, true);
  record.released = true;
  if (disableDamage) record.damageable = false;
  if (impulse) body.applyImpulse(impulse, true);
  indexSolid(world, record);
  objects.event(record, 'released');
  return true;
}

function removeConstructionJoints({ rw, constructionJoints }: ObjectPhysics, body: RigidBody): void {
  for (const joint of constructionJoints) {
    if (!joint.constructionBodies?.includes(body)) continue;
    if (joint.isValid()) rw.removeImpulseJoint(joint, true);
    constructionJoints.delete(joint);
  }
}

/** The leaf falls from where it has swung to. */
function takeOffHinges(objects: ObjectKeeper, record: ObjectRecord, physics: ObjectPhysics): RigidBody {
  const { door } = record;
  if (door) setPose(record, door.pos.toArray(), [0, door.yaw, 0]);
  unhinge(objects, record);
  const body = createBody(physics, record, 'dynamic');
  record.body = body;
  makeTarget(objects, record, body);
  showObject(objects.world, record, { ownTextures: record.definition.asset !== undefined });
  return body;
}
