import type { BoatSpec, VehicleSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { PHYSICS } from '#content/stock/physics.ts';
import { isWithin } from '#core/checks.ts';
import type { PlainRecord } from '#core/plainData.ts';
import { type MutableVector3Tuple, V, type Vector3Tuple } from '#core/vector.ts';
import type {
  AttitudeOptions,
  BodySnapshot,
  Facing,
  QuaternionTuple,
  VehicleContext,
  VehicleReport,
  VehicleSnapshot,
} from '../../controls/vehicleController.ts';
import { readVector } from './arguments.ts';
import { attitudeImpulse } from './attitudeAssist.ts';
import type { BodyState } from './bodyState.ts';
import { CommandQueue } from './commandQueue.ts';
import { applyReport, vehicleSnapshot } from './status.ts';
import { SuspensionAccess } from './suspensionAccess.ts';
import type { EntryManager, VehicleEntry } from './vehicleEntry.ts';

const MAX_QUERIES = 64;
/** Metres: a ray's length, and the distance of its origin from the body. */
const MAX_RAY = 2000;

/** The body's current state. Each read of a vector overwrites the tuple that the previous one returned. */
class LiveBody implements BodySnapshot {
  readonly inertia: Vector3Tuple;
  readonly mass: number;
  readonly #state: BodyState;
  readonly #position: MutableVector3Tuple = [0, 0, 0];
  readonly #rotation: [x: number, y: number, z: number, w: number] = [0, 0, 0, 1];
  readonly #velocity: MutableVector3Tuple = [0, 0, 0];
  readonly #angularVelocity: MutableVector3Tuple = [0, 0, 0];

  constructor({ inertia, mass, state }: VehicleEntry) {
    this.inertia = inertia;
    this.mass = mass;
    this.#state = state;
  }

  get position(): Vector3Tuple {
    return this.#state.position.toArray(this.#position);
  }
  get rotation(): QuaternionTuple {
    return this.#state.rotation.toArray(this.#rotation);
  }
  get velocity(): Vector3Tuple {
    return this.#state.velocity.toArray(this.#velocity);
  }
  get angularVelocity(): Vector3Tuple {
    return this.#state.angularVelocity.toArray(this.#angularVelocity);
  }
}

const origin = new V();
const direction = new V();

/**
 * One controller callback as a transaction: `begin`, the callback's reads and commands, then `commit` or `rollBack`.
 * Each entry reuses one. It hands out live data and trusts reports, so packages only see it through `detachedContext`.
 */
export class ControllerCall implements VehicleContext {
  dt = 0;
  readonly gravity = PHYSICS.bodyGravity;
  readonly body: BodySnapshot;
  readonly suspension: SuspensionAccess | undefined;
  readonly #manager: EntryManager;
  readonly #entry: VehicleEntry;
  readonly #commands: CommandQueue;
  #report: VehicleReport | undefined;
  #queries = 0;

  constructor(manager: EntryManager, entry: VehicleEntry) {
    this.#manager = manager;
    this.#entry = entry;
    this.#commands = new CommandQueue(entry);
    this.body = new LiveBody(entry);
    this.suspension = entry.wheels && new SuspensionAccess(entry, entry.wheels);
  }

  begin(dt: number): void {
    this.dt = dt;
    this.#queries = 0;
    this.#report = undefined;
    this.#commands.clear();
    this.suspension?.begin(dt);
  }
  commit(): void {
    this.#commands.apply(this.#manager.physics);
    if (this.#report) applyReport(this.#entry, this.#report);
  }
  rollBack(): void {
    this.suspension?.rollBack();
  }

  get vehicle(): VehicleSnapshot {
    return vehicleSnapshot(this.#entry);
  }
  get definition(): VehicleSpec | BoatSpec {
    const { entity } = this.#entry;
    return entity.kind === 'boat' ? entity.type : entity.def;
  }
  get input(): VehicleContext['input'] {
    return this.#entry.controls;
  }
  get driver(): Facing | undefined {
    const { driver } = this.#entry;
    return driver && { yaw: driver.yaw, pitch: driver.pitch };
  }
  get memory(): PlainRecord {
    return this.#entry.entity.controllerState;
  }
  get mapCenter(): VehicleContext['mapCenter'] {
    return this.#entry.entity.world.map.center;
  }

  impulse(impulse: Vector3Tuple, point?: Vector3Tuple): void {
    this.#commands.linear(impulse, 1, point);
  }
  torqueImpulse(impulse: Vector3Tuple): void {
    this.#commands.angular(impulse, 1);
  }
  force(force: Vector3Tuple, point?: Vector3Tuple): void {
    this.#commands.linear(force, this.dt, point);
  }
  torque(torque: Vector3Tuple): void {
    this.#commands.angular(torque, this.dt);
  }
  attitude(target: QuaternionTuple, options: AttitudeOptions = {}): void {
    this.#commands.assertRoom();
    this.torqueImpulse(attitudeImpulse(this.#entry, target, options, this.dt));
  }
  report(values: VehicleReport): void {
    this.#report = this.#report ? { ...this.#report, ...values } : values;
  }

  grounded(): boolean {
    this.#countQuery();
    return this.#manager.grounded(this.#entry);
  }
  altitude(): number {
    this.#countQuery();
    const { pos, world } = this.#entry.entity;
    return pos.y - world.map.heightAt(pos.x, pos.z);
  }
  groundHeight(x: number, z: number, y: number): number {
    this.#countQuery();
    if (![x, z, y].every(Number.isFinite)) throw new Error('Invalid floor query');
    return this.#entry.entity.world.landingHeight(x, z, y);
  }
  waveHeight(x: number, z: number): number {
    this.#countQuery();
    if (!Number.isFinite(x) || !Number.isFinite(z)) throw new Error('Invalid water query');
    return this.#entry.entity.world.waveHeight(x, z);
  }
  ray(from: Vector3Tuple, along: Vector3Tuple, range: number): { readonly distance: number } | undefined {
    this.#countQuery();
    if (!isWithin(range, 0, MAX_RAY)) throw new Error('Invalid vehicle ray range');
    const { body, state } = this.#entry;
    const { R, rw } = this.#manager.physics;
    readVector(from, origin);
    if (readVector(along, direction).lengthSq() === 0 || origin.distanceTo(state.position) > MAX_RAY) {
      throw new Error('Invalid vehicle ray');
    }
    const ray = new R.Ray(origin, direction.normalize());
    const hit = rw.castRay(ray, range, true, undefined, undefined, undefined, body);
    return hit ? { distance: hit.timeOfImpact } : undefined;
  }

  #countQuery(): void {
    if (++this.#queries > MAX_QUERIES) throw new Error('Vehicle query limit exceeded');
  }
}
