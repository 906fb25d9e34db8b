import type { RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';

/** The body, and then all that are joined to it, also through others that `passes` accepts. "rigid" are all but ropes. */
export function joinedBodies(
  { R: { JointType }, rw }: Pick<PhysicsState, 'R' | 'rw'>,
  body: RigidBody,
  joints: 'all' | 'rigid' | 'welds' = 'all',
  passes = (part: RigidBody): boolean => part.isDynamic(),
): RigidBody[] {
  const found = new Map([[body.handle, body]]);
  // Also visits what is added on the way.
  for (const [handle, link] of found) {
    if (link !== body && !passes(link)) continue;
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
