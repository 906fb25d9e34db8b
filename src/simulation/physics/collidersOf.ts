import type { Collider, RigidBody } from './engine.ts';

export const collidersOf = (body: RigidBody): Collider[] =>
  Array.from({ length: body.numColliders() }, (_, n) => body.collider(n));
