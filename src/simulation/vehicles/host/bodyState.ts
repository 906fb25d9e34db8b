import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { RigidBody } from '../../physics/engine.ts';

/**
 * A copy of a body's pose and velocity. Reads from the engine are a large part of a vehicle's cost, so they are made
 * once before and once after each physics step, and shared.
 */
export class BodyState {
  readonly position = new V();
  readonly rotation = new Quaternion();
  readonly velocity = new V();
  readonly angularVelocity = new V();
  readonly #body: RigidBody;

  constructor(body: RigidBody) {
    this.#body = body;
    this.read();
  }

  read(): void {
    this.readMotion();
    this.#body.angvel(this.angularVelocity);
  }

  /** Everything except the angular velocity. */
  readMotion(): void {
    this.#body.rotation(this.rotation);
    this.#body.translation(this.position);
    this.#body.linvel(this.velocity);
  }

  readVelocities(): void {
    this.#body.linvel(this.velocity);
    this.#body.angvel(this.angularVelocity);
  }
}
