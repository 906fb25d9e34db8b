import { V } from '#core/vector.ts';
import { applyImpulse } from '../../physics/applyImpulse.ts';
import { readVector } from './arguments.ts';
import type { EntryManager, VehicleEntry } from './vehicleEntry.ts';

const MAX_COMMANDS = 128;
/** The total change per callback: of the velocity in m/s, and of the angular velocity in rad/s. */
const BUDGET = 500;
/** Metres from the body. */
const MAX_POINT_DISTANCE = 100;

const impulse = new V();
const lever = new V();
const centre = new V();

/** The impulses of one callback, checked against its budgets and summed up, until the callback has succeeded. */
export class CommandQueue {
  readonly #entry: VehicleEntry;
  /** The centre of mass in the body's frame. */
  readonly #centre: V;
  readonly #linear = new V();
  readonly #angular = new V();
  #count = 0;
  #linearSpent = 0;
  #angularSpent = 0;

  constructor(entry: VehicleEntry) {
    this.#entry = entry;
    this.#centre = new V().copy(entry.body.localCom());
  }

  clear(): void {
    this.#linear.set(0, 0, 0);
    this.#angular.set(0, 0, 0);
    this.#count = 0;
    this.#linearSpent = 0;
    this.#angularSpent = 0;
  }

  assertRoom(): void {
    if (this.#count >= MAX_COMMANDS) throw new Error('Vehicle impulse limit exceeded');
  }

  linear(vector: unknown, scale: number, point: unknown): void {
    this.assertRoom();
    const { mass, state } = this.#entry;
    readVector(vector, impulse).multiplyScalar(scale);
    this.#linearSpent += impulse.length() / mass;
    if (this.#linearSpent > BUDGET) throw new Error('Vehicle impulse budget exceeded');
    if (point != null) {
      if (readVector(point, lever).distanceTo(state.position) > MAX_POINT_DISTANCE) {
        throw new Error('Vehicle impulse point exceeds 100m');
      }
      centre.copy(this.#centre).applyQuaternion(state.rotation).add(state.position);
      this.#angular.add(lever.sub(centre).cross(impulse));
    }
    this.#linear.add(impulse);
    this.#count++;
  }

  angular(vector: unknown, scale: number): void {
    this.assertRoom();
    const { x, y, z } = readVector(vector, impulse).multiplyScalar(scale);
    const [aboutX, aboutY, aboutZ] = this.#entry.inertia;
    this.#angularSpent += Math.hypot(
      x / Math.max(1, aboutX),
      y / Math.max(1, aboutY),
      z / Math.max(1, aboutZ),
    );
    if (this.#angularSpent > BUDGET) throw new Error('Vehicle torque budget exceeded');
    this.#angular.add(impulse);
    this.#count++;
  }

  apply(physics: EntryManager['physics']): void {
    if (this.#count > 0) applyImpulse(physics, this.#entry.body, this.#linear, this.#angular);
  }
}
