import { V } from '#core/vector.ts';
import type { Vehicle } from '../base/vehicle.ts';
import type { Boat } from '../boat/boat.ts';
import type { VehicleEntry } from '../host/vehicleEntry.ts';
import type { WheelSet } from '../host/wheelSet.ts';
import { Jet } from '../kinds/jet.ts';

const rotation = { x: 0, y: 0, z: 0, w: 1 };
const velocity = new V();
const forward = new V();

/** Copies a body's pose and velocity to its vehicle or boat. */
export function copyPose({ entity, body, wheels }: VehicleEntry): void {
  const { group } = entity;
  const { x, y, z, w } = body.rotation(rotation);
  body.translation(group.position);
  body.linvel(velocity);
  // This also updates the group's Euler angles, which are in the order heading, pitch, roll.
  group.quaternion.set(x, y, z, w);
  entity.heading = group.rotation.y;
  if (entity.kind === 'boat') copyToBoat(entity);
  else {
    copyToVehicle(entity);
    if (wheels && !entity.world.presentation.headless) lowerWheels(entity, wheels);
  }
  group.updateMatrixWorld();
}

function copyToBoat(boat: Boat): void {
  boat.x = boat.pos.x;
  boat.z = boat.pos.z;
  boat.speed = Math.hypot(velocity.x, velocity.z) * (velocity.dot(boat.forward(forward)) < 0 ? -1 : 1);
}

function copyToVehicle(vehicle: Vehicle): void {
  const { group, pos } = vehicle;
  pos.copy(group.position);
  vehicle.vel.copy(velocity);
  vehicle.pitch = group.rotation.x;
  vehicle.roll = group.rotation.z;
  if (vehicle instanceof Jet) vehicle.quat.copy(group.quaternion);
  for (const { occupant } of vehicle.seats) occupant?.pos.copy(pos);
}

/** Shows the suspension's travel: a wheel's centre hangs below its connection point. */
function lowerWheels({ parts, group }: Vehicle, { specs, raw }: WheelSet): void {
  specs.forEach(({ visualPart, position }, index) => {
    const part = visualPart === undefined ? undefined : parts[visualPart];
    if (part?.parent === group) part.position.y = position[1] - (raw.wheelSuspensionLength(index) ?? 0);
  });
}
