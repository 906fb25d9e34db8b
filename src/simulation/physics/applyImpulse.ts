import type { V } from '#core/vector.ts';
import type { Engine, RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';

type EngineVector = ReturnType<Engine['VectorOps']['intoRaw']>;

/** In the engine's memory, for the life of the process. */
let vectors: { readonly impulse: EngineVector; readonly point: EngineVector } | undefined;

/**
 * Like `body.applyImpulse` and `body.applyImpulseAtPoint`, which spend most of their time allocating and freeing engine
 * vectors. Wakes the body.
 */
export function applyImpulse(
  { R, rw }: Pick<PhysicsState, 'R' | 'rw'>,
  { handle }: RigidBody,
  impulse: V,
  point?: V,
): void {
  vectors ??= { impulse: R.VectorOps.intoRaw(impulse), point: R.VectorOps.intoRaw(impulse) };
  write(vectors.impulse, impulse);
  if (!point) {
    rw.bodies.raw.rbApplyImpulse(handle, vectors.impulse, true);
    return;
  }
  write(vectors.point, point);
  rw.bodies.raw.rbApplyImpulseAtPoint(handle, vectors.impulse, vectors.point, true);
}

function write(vector: EngineVector, { x, y, z }: V): void {
  vector.x = x;
  vector.y = y;
  vector.z = z;
}
