import type { JointAxesMask } from '@dimforge/rapier3d-compat';
import { collidersOf } from './collidersOf.ts';
import type { ImpulseJoint, RigidBody } from './engine.ts';
import { joinedBodies } from './joinedBodies.ts';
import type { PhysicsState } from './physicsState.ts';

/** Metres. What only touches goes on colliding, such as a gate and its stop. */
const MIN_OVERLAP = 0.01;

/** The joints that only turn off contacts. They hold nothing. */
const ignoring = new WeakSet<ImpulseJoint>();

const partsWith = (physics: Pick<PhysicsState, 'R' | 'rw'>, body: RigidBody): RigidBody[] =>
  joinedBodies(physics, body, 'rigid', () => true);

/**
 * Turns off contacts between parts that overlap, of the two machines that are about to be joined: the engine would push
 * them apart without end, against the joints.
 */
export function ignoreOverlaps(
  physics: Pick<PhysicsState, 'R' | 'rw'>,
  first: RigidBody,
  second: RigidBody,
): void {
  const { R, rw } = physics;
  const [parts, others] = [partsWith(physics, first), partsWith(physics, second)];
  if (others.some(({ handle }) => handle === first.handle)) return;
  // They may just have been moved.
  rw.propagateModifiedBodyPositionsToColliders();
  const centre = { x: 0, y: 0, z: 0 };
  const loose = R.JointData.generic(centre, centre, { x: 1, y: 0, z: 0 }, 0 as JointAxesMask);
  for (const part of parts) {
    for (const other of others.filter((each) => overlap(part, each))) {
      const joint = rw.createImpulseJoint(loose, part, other, false);
      joint.setContactsEnabled(false);
      ignoring.add(joint);
    }
  }
}

/** Lets the body's machine collide again with parts that it is no longer joined to. Call this when it loses a joint. */
export function restoreContacts(physics: Pick<PhysicsState, 'R' | 'rw'>, body: RigidBody): void {
  const { rw } = physics;
  const parts = new Set(partsWith(physics, body).map(({ handle }) => handle));
  const outdated: ImpulseJoint[] = [];
  for (const part of parts) {
    rw.impulseJoints.forEachJointHandleAttachedToRigidBody(part, (id) => {
      const joint = rw.impulseJoints.get(id);
      if (!joint || !ignoring.has(joint)) return;
      if (!parts.has(joint.body1().handle) || !parts.has(joint.body2().handle)) outdated.push(joint);
    });
  }
  for (const joint of outdated) rw.removeImpulseJoint(joint, true);
}

const overlap = (part: RigidBody, other: RigidBody): boolean =>
  collidersOf(part).some((own) =>
    collidersOf(other).some((its) => (own.contactCollider(its, 0)?.distance ?? 0) < -MIN_OVERLAP),
  );
