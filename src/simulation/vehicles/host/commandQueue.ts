import { V } from '#core/vector.ts';
import { applyImpulse } from '../../physics/applyImpulse.ts';
import { readVector } from './arguments.ts';
import type { EntryManager, VehicleEntry } from './vehicleEntry.ts';

interface Command {
  kind: 'central' | 'atPoint' | 'angular';
  readonly impulse: V;
  readonly point: V;
}

const MAX_COMMANDS = 128;
/** The total change per callback: of the velocity in m/s, and of the angular velocity in rad/s. */
const BUDGET = 500;
/** Metres from the body. */
const MAX_POINT_DISTANCE = 100;

/** The impulses of one callback, checked against its budgets and held back until it has succeeded. */
export class CommandQueue {
  readonly #entry: VehicleEntry;
  /** A pool; the first `#count` are queued. */
  readonly #commands: Command[] = [];
  #count = 0;
  #linearSpent = 0;
  #angularSpent = 0;

  constructor(entry: VehicleEntry) {
    this.#entry = entry;
  }

  clear(): void {
    this.#count = 0;
    this.#linearSpent = 0;
    this.#angularSpent = 0;
  }

  assertRoom(): void {
    if (this.#count >= MAX_COMMANDS) throw new Error('Vehicle impulse limit exceeded');
  }

  linear(vector: unknown, scale: number, point: unknown): void {
    const command = this.#next(vector, scale);
    const { mass, state } = this.#entry;
    this.#linearSpent += command.impulse.length() / mass;
    if (this.#linearSpent > BUDGET) throw new Error('Vehicle impulse budget exceeded');
    command.kind = point == null ? 'central' : 'atPoint';
    if (point != null && readVector(point, command.point).distanceTo(state.position) > MAX_POINT_DISTANCE) {
      throw new Error('Vehicle impulse point exceeds 100m');
    }
    this.#count++;
  }

  angular(vector: unknown, scale: number): void {
    const command = this.#next(vector, scale);
    const { x, y, z } = command.impulse;
    const [aboutX, aboutY, aboutZ] = this.#entry.inertia;
    this.#angularSpent += Math.hypot(
      x / Math.max(1, aboutX),
      y / Math.max(1, aboutY),
      z / Math.max(1, aboutZ),
    );
    if (this.#angularSpent > BUDGET) throw new Error('Vehicle torque budget exceeded');
    command.kind = 'angular';
    this.#count++;
  }

  apply(physics: EntryManager['physics']): void {
    const { body } = this.#entry;
    for (let index = 0; index < this.#count; index++) {
      const { kind, impulse, point } = this.#commands[index] as Command;
      if (kind === 'angular') body.applyTorqueImpulse(impulse, true);
      else applyImpulse(physics, body, impulse, kind === 'atPoint' ? point : undefined);
    }
  }

  #next(vector: unknown, scale: number): Command {
    this.assertRoom();
    const command = this.#commands[this.#count] ?? { kind: 'central', impulse: new V(), point: new V() };
    this.#commands[this.#count] = command;
    readVector(vector, command.impulse).multiplyScalar(scale);
    return command;
  }
}
