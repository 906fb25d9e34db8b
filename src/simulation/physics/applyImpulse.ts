import type { V } from '#core/vector.ts';
import type { Engine, RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';

type EngineVector = ReturnType<Engine['VectorOps']['intoRaw']>;

/** In the engine's memory, for the life of the process. */
let vector: EngineVector | undefined;

/**
 * Like `body.applyImpulse` and `body.applyTorqueImpulse`, which spend most of their time allocating and freeing engine
 * vectors. Wakes the body.
 */
export function applyImpulse(
  { R, rw }: Pick<PhysicsState, 'R' | 'rw'>,
  { handle }: RigidBody,
  linear: V,
  angular: V,
): void {
  vector ??= R.VectorOps.intoRaw(linear);
  write(vector, linear);
  rw.bodies.raw.rbApplyImpulse(handle, vector, true);
  // Most vehicles turn by their wheels alone.
  if (angular.lengthSq() === 0) return;
  write(vector, angular);
  rw.bodies.raw.rbApplyTorqueImpulse(handle, vector, true);
}

function write(target: EngineVector, { x, y, z }: V): void {
  target.x = x;
  target.y = y;
  target.z = z;
}
