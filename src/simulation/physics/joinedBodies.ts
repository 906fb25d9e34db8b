import type { RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';

/** The body, and then all that are joined to it, also through others, up to those that can't move. */
export function joinedBodies(
  { R, rw }: Pick<PhysicsState, 'R' | 'rw'>,
  body: RigidBody,
  joints: 'all' | 'welds' = 'all',
): RigidBody[] {
  const found = new Map([[body.handle, body]]);
  // Also visits what is added on the way.
  for (const [handle, link] of found) {
    if (link !== body && !link.isDynamic()) continue;
    rw.impulseJoints.forEachJointHandleAttachedToRigidBody(handle, (id) => {
      const joint = rw.impulseJoints.get(id);
      if (!joint || (joints === 'welds' && joint.type() !== R.JointType.Fixed)) return;
      for (const part of [joint.body1(), joint.body2()]) found.set(part.handle, part);
    });
  }
  return [...found.values()];
}
