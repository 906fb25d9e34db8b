// Joints created by the construction tools. A joint becomes invalid when either of its bodies is removed.
import type { PhysicsState } from './physicsState.ts';

export function pruneJoints({ constructionJoints }: PhysicsState): void {
  for (const joint of constructionJoints) if (!joint.isValid()) constructionJoints.delete(joint);
}

export function clearJoints({ rw, constructionJoints }: PhysicsState): void {
  for (const joint of constructionJoints) if (joint.isValid()) rw.removeImpulseJoint(joint, true);
  constructionJoints.clear();
}
