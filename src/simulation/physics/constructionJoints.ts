// The joints that the construction tools make between bodies. One ends with either of its bodies.
import type { PhysicsState } from './physicsState.ts';

export function pruneJoints({ constructionJoints }: PhysicsState): void {
  for (const joint of constructionJoints) if (!joint.isValid()) constructionJoints.delete(joint);
}

export function clearJoints({ rw, constructionJoints }: PhysicsState): void {
  for (const joint of constructionJoints) if (joint.isValid()) rw.removeImpulseJoint(joint, true);
  constructionJoints.clear();
}
