import { V } from '#core/vector.ts';
import type { RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';

/** Radians per second. Faster bodies roll freely. */
const MAX_DAMPED_SPIN = 1.2;
/** Of round bodies, per second. */
const ANGULAR_DAMPING = { slow: 5.2, fast: 0.3 };
/** A bag of trash is a ball to the engine, but limp. */
const BAG_DAMPING = { slow: 8, fast: 8 };
/** Metres per second. */
const MAX_CREEP = 0.1;

const spin = new V();

/** Slows round props that are awake. */
export function slowRolling({ props }: PhysicsState): void {
  for (const { type, def, body } of props) {
    if (!def.shape || def.shape === 'box' || body.isSleeping()) continue;
    dampRolling(body, type === 'trashBag' ? BAG_DAMPING : ANGULAR_DAMPING);
    if (def.shape === 'cone') stopCreeping(body);
  }
}

/** Stops a cone that lies on its side, which the engine would let creep in circles for minutes. */
function stopCreeping(cone: RigidBody): void {
  const { x, z } = cone.rotation();
  // 0 for one that stands upright, and 1 for one on its tip.
  const tilt = x * x + z * z;
  const { x: vx, y, z: vz } = cone.linvel();
  const isCreeping = tilt > 0.5 && tilt < 0.8 && Math.hypot(vx, vz) < MAX_CREEP;
  if (isCreeping) cone.setLinvel({ x: 0, y, z: 0 }, false);
}

/**
 * The engine caches a contact point until the body has rotated by a degree. On a slowly rolling body that point trails
 * behind and pushes it on, so without damping barrels, tires and wheels would roll for ever and never sleep.
 */
export function dampRolling(body: RigidBody, { slow, fast } = ANGULAR_DAMPING): void {
  body.angvel(spin);
  const isSlow = spin.lengthSq() < MAX_DAMPED_SPIN * MAX_DAMPED_SPIN;
  body.setAngularDamping(isSlow ? slow : fast);
}
