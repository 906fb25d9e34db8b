import { runAll } from '#core/disposal.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { die } from '../../combat/die.ts';
import { assertVehicleController, vehicleControllerId } from '../../controls/vehicleSelection.ts';
import type { RigidBody } from '../../physics/engine.ts';
import type { VehicleBodies } from '../../physics/physicsWorld.ts';
import type { Vehicle } from '../base/vehicle.ts';
import type { Boat } from '../boat/boat.ts';
import { disposeVehicleController, stepVehicleController } from '../host/controllerHost.ts';
import type { EntryManager, VehicleEntry } from '../host/vehicleEntry.ts';
import { applyConsequences } from './consequences.ts';
import { copyPose } from './copyPose.ts';
import { createEntry } from './createEntry.ts';
import { park, unpark } from './parking.ts';

/** The ground probe's start from the origin, and its length, in metres. Exactly between terrain cells, rays miss both. */
const PROBE = { start: new V(0.001, 0.4, 0.001), length: 1.2 };
/** Height in metres below which a body has fallen out of the world. */
const KILL_PLANE = -80;
/** How often a parked vehicle looks for changes of the ground. Each has its turn in another step. */
const GROUND_CHECK_STEPS = 15;
/** m/s along a car without throttle, below which its tyres slide when something pushes it. */
const PUSHABLE_SPEED = 4;
const DOWN = new V(0, -1, 0);

const origin = new V();
const forward = new V();

/** A sinking boat keeps its body; a wreck doesn't. */
const isGone = ({ entity, boat }: VehicleEntry): boolean => entity.removed || (!boat && !entity.alive);
const isOnFoot = (character: CharacterState): boolean => !character.inVehicle && !character.aboard;
const isActive = (entry: VehicleEntry): boolean => !isGone(entry) && !entry.entity.gravityHeld;
const isPushable = ({ entity, controls, state: { rotation, velocity } }: VehicleEntry): boolean =>
  entity.kind === 'car' &&
  !controls.moveY &&
  Math.abs(forward.set(0, 0, 1).applyQuaternion(rotation).dot(velocity)) < PUSHABLE_SPEED;

/**
 * The rigid bodies of vehicles and boats. Poses only flow from the bodies to the entities; controllers act through
 * impulses and wheels. A failing controller is logged, and affects only its own vehicle.
 */
export class DynamicVehicles implements VehicleBodies, EntryManager {
  readonly physics: EntryManager['physics'];
  readonly entries = new Map<Vehicle | Boat, VehicleEntry>();
  #steps = 0;

  constructor(physics: EntryManager['physics']) {
    this.physics = physics;
  }

  /** Returns the entity's entry, creating it on first use. Throws if its controller can't drive it. */
  ensure(entity: Vehicle | Boat): VehicleEntry {
    const known = this.entries.get(entity);
    if (known) return known;
    assertVehicleController(entity, vehicleControllerId(entity));
    const entry = createEntry(this, entity);
    entity.physicsBody = entry.body;
    this.entries.set(entity, entry);
    return entry;
  }

  /** Whether there is a collider just below the body. */
  grounded({ body, state }: VehicleEntry): boolean {
    const { R, rw } = this.physics;
    origin.copy(state.position).add(PROBE.start);
    return (
      rw.castRay(new R.Ray(origin, DOWN), PROBE.length, true, undefined, undefined, undefined, body) !== null
    );
  }

  drive(entity: Vehicle | Boat): true {
    const entry = this.ensure(entity);
    const { driver } = entity;
    entry.driver = driver;
    entry.controls =
      entity.kind === 'boat'
        ? { ...driver?.input, moveY: entity.throttle, moveX: -entity.steer }
        : (driver?.input ?? {});
    return true;
  }

  step(dt: number): void {
    let turn = ++this.#steps;
    for (const entry of this.entries.values()) {
      turn++;
      entry.isParked = false;
      if (!isActive(entry)) {
        unpark(entry);
        continue;
      }
      try {
        entry.isParked = park(this, entry, dt, turn % GROUND_CHECK_STEPS === 0);
        if (entry.isParked) continue;
        if (entry.wheels) entry.wheels.slides = isPushable(entry);
        // Only the velocities can have changed since the last step, by impulses.
        entry.state.readVelocities();
        entry.previousVelocity.copy(entry.state.velocity);
        entry.body.angvel(entry.previousSpin);
        stepVehicleController(this, entry, dt);
      } catch (failure) {
        report(entry, failure);
      }
    }
  }

  breakThrough(body: RigidBody, mass: number, strike: () => boolean): void {
    const entry = [...this.entries.values()].find((other) => other.body === body);
    const stopped = entry && new V().copy(body.linvel());
    if (!strike() || !entry || !stopped || !isActive(entry)) return;
    const share = entry.mass / (entry.mass + mass);
    // The object may have exploded.
    const pushed = new V().copy(body.linvel()).sub(stopped);
    body.setLinvel(pushed.addScaledVector(entry.previousVelocity, share), true);
    body.setAngvel(entry.previousSpin, true);
  }

  afterStep(dt: number): void {
    let pedestrians: readonly CharacterState[] | undefined;
    for (const entry of this.entries.values()) {
      const { entity, body, state, lastPosition } = entry;
      // A hit in this step wakes it.
      entry.isParked &&= body.isSleeping();
      if (entry.isParked) continue;
      state.readMotion();
      if (entity.kind !== 'boat' && isActive(entry)) {
        pedestrians ??= entity.world.characters.filter(isOnFoot);
        applyConsequences(entry, entity, pedestrians, dt);
      }
      lastPosition.copy(state.position);
    }
  }

  sync(ahead: number): void {
    for (const entry of this.entries.values()) {
      const { entity } = entry;
      try {
        if (isGone(entry)) {
          this.remove(entity);
          continue;
        }
        if (!entry.isParked) copyPose(entry, ahead);
        if (entity.pos.y >= KILL_PLANE) continue;
        if (entity.kind === 'boat') lose(entity);
        else entity.destroy(undefined);
      } catch (failure) {
        report(entry, failure);
      }
    }
  }

  /** Frees the body even if the controller's `dispose` fails, and then throws that failure. */
  remove(entity: Vehicle | Boat): void {
    const entry = this.entries.get(entity);
    if (!entry) return;
    const { rw } = this.physics;
    this.entries.delete(entity);
    try {
      disposeVehicleController(this, entry);
    } finally {
      if (entry.wheels) rw.removeVehicleController(entry.wheels.raw);
      rw.removeRigidBody(entry.body);
      entity.physicsBody = undefined;
    }
  }

  clear(): void {
    runAll(
      Array.from(this.entries.keys(), (entity) => () => this.remove(entity)),
      'Vehicle controllers',
    );
  }
}

/** The crew of a vehicle dies with it, too. A player who merely vanished would never respawn. */
function lose(boat: Boat): void {
  for (const passenger of boat.passengers) die(passenger, { wreck: boat.type.name });
  boat.remove();
}

function report({ entity }: VehicleEntry, failure: unknown): void {
  entity.world.guard.report(`The vehicle controller ${vehicleControllerId(entity)}`, failure);
}
