// Joints created by the construction tools. A joint becomes invalid when either of its bodies is removed.
import { loseJoint } from './jointHubs.ts';
import type { PhysicsState } from './physicsState.ts';

export function pruneJoints(physics: PhysicsState): void {
  const { constructionJoints } = physics;
  for (const joint of constructionJoints) {
    if (joint.isValid()) continue;
    constructionJoints.delete(joint);
    for (const body of joint.constructionBodies ?? []) if (body.isValid()) loseJoint(physics, body);
  }
}

export function clearJoints({ rw, constructionJoints }: PhysicsState): void {
  for (const joint of constructionJoints) if (joint.isValid()) rw.removeImpulseJoint(joint, true);
  constructionJoints.clear();
}
