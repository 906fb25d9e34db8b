import { isWithin } from '#core/checks.ts';
import { cloneData, isRecord } from '#core/plainData.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { Suspension, WheelSettings } from '../../controls/vehicleController.ts';
import type { VehicleEntry } from './vehicleEntry.ts';
import type { WheelDrive, WheelSet, WheelSpec } from './wheelSet.ts';

/** The limit of an engine force or brake, per kilogram of the vehicle. */
const MAX_FORCE_PER_KG = 2000;

const SETTINGS: ReadonlySet<string> = new Set([
  'engineForce',
  'brake',
  'steering',
] satisfies (keyof WheelSettings)[]);

/** Returns a copy of what a package set on a wheel, with only known fields. `wheel` checks their ranges. */
export function checkedSettings(settings: unknown): WheelSettings {
  const copy = cloneData(settings);
  if (!isRecord(copy)) throw new Error('Invalid wheel settings');
  for (const key in copy) {
    if (!SETTINGS.has(key) || typeof copy[key] !== 'number') throw new Error('Invalid wheel setting');
  }
  return copy;
}

/** A controller's validated access to the wheels, which can undo what the current callback did. */
export class SuspensionAccess implements Suspension {
  readonly count: number;
  readonly #entry: VehicleEntry;
  readonly #wheels: WheelSet;
  #dt = 0;
  #hasStepped = false;
  /** The state before the callback. */
  readonly #drives: WheelDrive[];
  readonly #velocity = new V();
  readonly #angularVelocity = new V();

  constructor(entry: VehicleEntry, wheels: WheelSet) {
    this.count = wheels.specs.length;
    this.#entry = entry;
    this.#wheels = wheels;
    this.#drives = wheels.drives.map((drive) => ({ ...drive }));
  }

  begin(dt: number): void {
    this.#dt = dt;
    this.#hasStepped = false;
    for (let index = 0; index < this.count; index++) {
      const saved = this.#drives[index] as WheelDrive;
      const drive = this.#wheels.drives[index] as WheelDrive;
      saved.engineForce = drive.engineForce;
      saved.brake = drive.brake;
      saved.steering = drive.steering;
    }
  }

  rollBack(): void {
    for (const [index, drive] of this.#drives.entries()) this.#wheels.set(index, drive);
    if (!this.#hasStepped) return;
    this.#entry.body.setLinvel(this.#velocity, true);
    this.#entry.body.setAngvel(this.#angularVelocity, true);
  }

  connection(index: number): Vector3Tuple {
    const [x, y, z] = this.#spec(index).position;
    return [x, y, z];
  }

  contacts(): boolean[] {
    return this.#wheels.specs.map((_, index) => this.#wheels.raw.wheelIsInContact(index));
  }

  wheel(index: number, settings: WheelSettings): void {
    this.#spec(index);
    const limit = this.#entry.mass * MAX_FORCE_PER_KG;
    const { engineForce = 0, brake = 0, steering = 0 } = settings;
    const isValid =
      isWithin(engineForce, -limit, limit) &&
      isWithin(brake, 0, limit) &&
      isWithin(steering, -Math.PI, Math.PI);
    if (!isValid) throw new Error('Invalid wheel setting');
    this.#wheels.set(index, settings);
  }

  step(): void {
    if (this.#hasStepped) throw new Error('Suspension can step only once per callback');
    this.#hasStepped = true;
    const { state } = this.#entry;
    this.#velocity.copy(state.velocity);
    this.#angularVelocity.copy(state.angularVelocity);
    if (this.#dt > 0) this.#wheels.step(this.#dt, state.rotation);
    state.readVelocities();
  }

  #spec(index: number): WheelSpec {
    const spec = Number.isInteger(index) ? this.#wheels.specs[index] : undefined;
    if (!spec) throw new Error('Invalid suspension wheel');
    return spec;
  }
}
