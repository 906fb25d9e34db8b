import type { ObjectJoint } from '#simulation/objects/state/objectRecord.ts';
import type { ConstructionJoint } from '#simulation/physics/physicsState.ts';
import type { Rope } from '#simulation/physics/rope.ts';

export interface RopeWorld {
  readonly objects: { readonly joints: ReadonlyMap<number, ObjectJoint> };
  readonly physics?: { readonly constructionJoints: ReadonlySet<ConstructionJoint> } | undefined;
}

/** All ropes that hold, between objects and props. */
export function findRopes({ objects, physics }: RopeWorld): Rope[] {
  const ropes: Rope[] = [...objects.joints.values()].filter(({ type }) => type === 'rope');
  for (const joint of physics?.constructionJoints ?? []) {
    if (joint.rope && joint.isValid()) ropes.push(joint.rope);
  }
  return ropes;
}
