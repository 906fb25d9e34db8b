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
  readonly #body: RigidBody;
  readonly #angularVelocity = new V();
  #isAngularRead = false;

  constructor(body: RigidBody) {
    this.#body = body;
    this.read();
  }

  /** Read on demand, since few laws need it once the wheels have acted. */
  get angularVelocity(): V {
    if (!this.#isAngularRead) this.#body.angvel(this.#angularVelocity);
    this.#isAngularRead = true;
    return this.#angularVelocity;
  }

  read(): void {
    this.readMotion();
    this.#isAngularRead = false;
  }

  /** Everything except the angular velocity. */
  readMotion(): void {
    this.#body.rotation(this.rotation);
    this.#body.translation(this.position);
    this.#body.linvel(this.velocity);
  }

  readVelocities(): void {
    this.#body.linvel(this.velocity);
    this.#isAngularRead = false;
  }
}
