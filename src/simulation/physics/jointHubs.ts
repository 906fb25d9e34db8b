import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { ImpulseJoint, RigidBody } from './engine.ts';
import { restoreContacts } from './overlappingParts.ts';
import type { PhysicsState } from './physicsState.ts';

/** Ropes don't count. */
const MIN_HUB_JOINTS = 3;
/** The part of its neighbours' mass, and of their inertia about a hub, that is added to the hub's own. */
const CARRIED_SHARE = 0.1;
/** A body between only two others is a hub if their share exceeds this fraction of its mass: links of a chain don't. */
const MAX_LOAD = 0.6;

/** Additional solver iterations for each part of a machine. With fewer, many machines tremble, and creep over the ground. */
const MIN_ITERATIONS = 4;
/** More don't steady a machine any further, and each one costs time for all of its parts. */
const MAX_ITERATIONS = 32;

const centre = new V();
const offset = new V();

/**
 * Stabilizes a body that is welded or hinged to several others. The engine's solver diverges when such a body has much less
 * mass or angular inertia than what it carries, which tears the machine apart. More iterations only help together with more
 * inertia. Call this whenever the body's joints change.
 */
export function balanceHub({ R, rw }: Pick<PhysicsState, 'R' | 'rw'>, body: RigidBody): void {
  let joints = 0;
  let mass = 0;
  let inertia = 0;
  body.translation(centre);
  rw.impulseJoints.forEachJointHandleAttachedToRigidBody(body.handle, (handle) => {
    const joint = rw.impulseJoints.get(handle);
    // The engine has no type of its own for ropes.
    if (!joint || joint.type() === R.JointType.Generic) return;
    const other = joint.body1().handle === body.handle ? joint.body2() : joint.body1();
    const carried = CARRIED_SHARE * other.mass();
    joints++;
    mass += carried;
    inertia += carried * offset.copy(other.translation()).distanceToSquared(centre);
  });
  const isHub = joints >= MIN_HUB_JOINTS || (joints === 2 && mass > MAX_LOAD * ownMass(body));
  const axes = new V().setScalar(isHub ? inertia : 0);
  body.setAdditionalMassProperties(isHub ? mass : 0, new V(), axes, { x: 0, y: 0, z: 0, w: 1 }, false);
  body.setAdditionalPgsIterations(joints > 0 ? clamp(joints, MIN_ITERATIONS, MAX_ITERATIONS) : 0);
}

/** Without what `balanceHub` has added. */
function ownMass(body: RigidBody): number {
  let mass = 0;
  for (let index = 0; index < body.numColliders(); index++) mass += body.collider(index).mass();
  return mass;
}

/** Call this for each body that a removed joint held. */
export function loseJoint(physics: Pick<PhysicsState, 'R' | 'rw'>, body: RigidBody): void {
  balanceHub(physics, body);
  restoreContacts(physics, body);
}

/** Removes a joint unless it went with one of its bodies. */
export function removeJoint(physics: Pick<PhysicsState, 'R' | 'rw'>, joint: ImpulseJoint): void {
  if (!joint.isValid()) return;
  const bodies = [joint.body1(), joint.body2()];
  physics.rw.removeImpulseJoint(joint, true);
  for (const body of bodies) loseJoint(physics, body);
}
