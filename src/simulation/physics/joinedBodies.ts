import type { RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';

/** "rigid" joints are all but ropes. */
export type JoinedBy = 'all' | 'rigid' | 'welds';

/** The body, and then all that are joined to it, also through others, up to those that can't move. */
export function joinedBodies(
  { R: { JointType }, rw }: Pick<PhysicsState, 'R' | 'rw'>,
  body: RigidBody,
  joints: JoinedBy = 'all',
): RigidBody[] {
  const found = new Map([[body.handle, body]]);
  // Also visits what is added on the way.
  for (const [handle, link] of found) {
    if (link !== body && !link.isDynamic()) continue;
    rw.impulseJoints.forEachJointHandleAttachedToRigidBody(handle, (id) => {
      const joint = rw.impulseJoints.get(id);
      if (!joint || (joints === 'welds' && joint.type() !== JointType.Fixed)) return;
      // The engine has no type of its own for ropes.
      if (joints === 'rigid' && joint.type() === JointType.Generic) return;
      for (const part of [joint.body1(), joint.body2()]) found.set(part.handle, part);
    });
  }
  return [...found.values()];
}
