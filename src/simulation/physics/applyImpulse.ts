import type { V } from '#core/vector.ts';
import type { Engine, RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';

/** One vector in the engine's memory, for the life of the process. */
let raw: ReturnType<Engine['VectorOps']['intoRaw']> | undefined;

/** Like `body.applyImpulse`, which spends most of its time allocating and freeing an engine vector. Wakes the body. */
export function applyImpulse({ R, rw }: Pick<PhysicsState, 'R' | 'rw'>, body: RigidBody, impulse: V): void {
  raw ??= R.VectorOps.intoRaw(impulse);
  raw.x = impulse.x;
  raw.y = impulse.y;
  raw.z = impulse.z;
  rw.bodies.raw.rbApplyImpulse(body.handle, raw, true);
}
