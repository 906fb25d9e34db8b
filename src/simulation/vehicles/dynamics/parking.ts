// Empty vehicles that stand still are put to sleep: their wheels and control laws are most of the cost of physics.
import { V } from '#core/vector.ts';
import { MAX_WAVE_HEIGHT } from '#core/waves.ts';
import { isBuiltinLaw } from '../../controls/vehicleLaws/builtinVehicleControllers.ts';
import { assertVehicleController, vehicleControllerId } from '../../controls/vehicleSelection.ts';
import { GROUPS } from '../../physics/collisionGroups.ts';
import type { RigidBody } from '../../physics/engine.ts';
import { joinedBodies } from '../../physics/joinedBodies.ts';
import { isSea } from '../base/sea.ts';
import type { Vehicle } from '../base/vehicle.ts';
import type { Boat } from '../boat/boat.ts';
import type { EntryManager, VehicleEntry } from '../host/vehicleEntry.ts';
import { copyPose } from './copyPose.ts';

const SETTLING_SECONDS = 1;
/** m/s and rad/s below which a vehicle counts as standing. On a slope, every step adds up to 0.16 m/s before it brakes. */
const STILL = { speed: 0.2, spin: 0.1 };
/** The length of the rays that look for the ground below the wheels, and by how much it may move, in metres. */
const GROUND = { reach: 3, tolerance: 0.02 };
/** Metres above the still sea within which waves can reach a vehicle. */
const SPLASH_HEIGHT = MAX_WAVE_HEIGHT + 0.5;
const DOWN = new V(0, -1, 0);

const origin = new V();

/**
 * Whether the vehicle is parked, and this step can skip it. Contacts and impulses wake its body; `checkGround` also
 * looks for changes below the wheels, which the engine doesn't know to carry it.
 */
export function park(manager: EntryManager, entry: VehicleEntry, dt: number, checkGround: boolean): boolean {
  const { body, state } = entry;
  const isFree = mayPark(entry);
  if (entry.stillSeconds >= SETTLING_SECONDS) {
    if (isFree && body.isSleeping() && !(checkGround && hasGroundMoved(manager, entry))) return true;
    unpark(entry);
    return false;
  }
  const isStill = state.velocity.length() < STILL.speed && state.angularVelocity.length() < STILL.spin;
  entry.stillSeconds = isFree && isStill ? entry.stillSeconds + dt : 0;
  if (entry.stillSeconds < SETTLING_SECONDS) return false;
  if (joinedBodies(manager.physics, body).length > 1 || touchesUsedVehicle(manager, body)) {
    entry.stillSeconds = 0;
    return false;
  }
  body.sleep();
  // While something awake touches a sleeping body, the engine lets it fall through the ground.
  body.setGravityScale(0, false);
  state.read();
  copyPose(entry, 0);
  // On a slope, the controller's last report is what gravity added before the brakes: it would turn the wheels for ever.
  if (entry.entity.kind !== 'boat' && entry.entity.speedF) entry.entity.speedF = 0;
  entry.parkedGround = groundDistances(manager, entry);
  return true;
}

/** Gives a vehicle that was parked its weight back. */
export function unpark(entry: VehicleEntry): void {
  if (entry.stillSeconds < SETTLING_SECONDS) return;
  entry.stillSeconds = 0;
  entry.body.setGravityScale(1, true);
}

const isUsed = (entity: Vehicle | Boat): boolean =>
  entity.kind === 'boat' ||
  !!entity.rotorSpin ||
  !!entity.throttle ||
  entity.seats.some(({ occupant }) => occupant);

/** Whether the body touches a vehicle in use, also through others. If it slept, that could neither push nor pull it. */
function touchesUsedVehicle({ physics: { rw } }: EntryManager, body: RigidBody): boolean {
  const group = new Map([[body.handle, body]]);
  // Also visits what is added on the way.
  for (const member of group.values()) {
    const { vehicle, boat } = (member.userData ?? {}) as { readonly vehicle?: Vehicle; readonly boat?: Boat };
    const entity = vehicle ?? boat;
    if (entity && isUsed(entity)) return true;
    for (let n = 0; n < member.numColliders(); n++) {
      rw.contactPairsWith(member.collider(n), (other) => {
        const parent = other.parent();
        if (parent?.isDynamic()) group.set(parent.handle, parent);
      });
    }
  }
  return false;
}

function mayPark({ entity, controller }: VehicleEntry): boolean {
  if (isUsed(entity)) return false;
  const { x, y, z } = entity.pos;
  if (y < SPLASH_HEIGHT && isSea(entity.world, x, z)) return false;
  // A package's controller may act on an empty vehicle.
  const selected = vehicleControllerId(entity);
  return controller === selected && isBuiltinLaw(assertVehicleController(entity, selected).step);
}

function hasGroundMoved(manager: EntryManager, entry: VehicleEntry): boolean {
  const before = entry.parkedGround;
  return groundDistances(manager, entry).some(
    (distance, index) => !(Math.abs(distance - (before[index] ?? 0)) < GROUND.tolerance),
  );
}

/** Metres from each wheel's connection point down to what can carry it. */
function groundDistances(
  { physics: { R, rw } }: EntryManager,
  { wheels, body, state }: VehicleEntry,
): number[] {
  if (!wheels) return [];
  return wheels.specs.map(({ position: [x, y, z] }) => {
    origin
      .set(x, y + wheels.lift, z)
      .applyQuaternion(state.rotation)
      .add(state.position);
    const ray = new R.Ray(origin, DOWN);
    const hit = rw.castRay(
      ray,
      GROUND.reach,
      true,
      R.QueryFilterFlags.EXCLUDE_DYNAMIC,
      GROUPS.vehicle,
      undefined,
      body,
    );
    return hit?.timeOfImpact ?? GROUND.reach;
  });
}
