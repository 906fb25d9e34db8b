// Helpers for maps from entities to their rigid bodies.
import type { EngineWorld, RigidBody } from './engine.ts';

export function removeBody<Key>(rw: EngineWorld, bodies: Map<Key, RigidBody>, key: Key): void {
  const body = bodies.get(key);
  if (body?.isValid()) rw.removeRigidBody(body);
  bodies.delete(key);
}

export function clearBodies<Key>(rw: EngineWorld, bodies: Map<Key, RigidBody>): void {
  for (const key of bodies.keys()) removeBody(rw, bodies, key);
}
