import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import { extrapolate } from '../../physics/extrapolate.ts';
import type { Vehicle } from '../base/vehicle.ts';
import type { Boat } from '../boat/boat.ts';
import type { VehicleEntry } from '../host/vehicleEntry.ts';
import type { WheelSet } from '../host/wheelSet.ts';
import { Jet } from '../kinds/jet.ts';

const forward = new V();
const rotation = new Quaternion();

/** Copies a body's pose, `ahead` seconds after the last step, and its velocity to its vehicle or boat. */
export function copyPose({ entity, body, state, wheels }: VehicleEntry, ahead: number): void {
  const { group } = entity;
  extrapolate(body, ahead, group.position.copy(state.position), rotation.copy(state.rotation));
  // This also updates the group's Euler angles, which are in the order heading, pitch, roll.
  group.quaternion.copy(rotation);
  entity.heading = group.rotation.y;
  if (entity.kind === 'boat') copyToBoat(entity, state.velocity);
  else {
    copyToVehicle(entity, state.velocity);
    if (wheels && !entity.world.presentation.headless) lowerWheels(entity, wheels);
  }
  // Only the root: the renderer and `getWorldPosition` update the nodes that they need.
  group.updateWorldMatrix(false, false);
}

function copyToBoat(boat: Boat, velocity: V): void {
  boat.x = boat.pos.x;
  boat.z = boat.pos.z;
  boat.speed = Math.hypot(velocity.x, velocity.z) * (velocity.dot(boat.forward(forward)) < 0 ? -1 : 1);
}

function copyToVehicle(vehicle: Vehicle, velocity: V): void {
  const { group, pos } = vehicle;
  pos.copy(group.position);
  vehicle.vel.copy(velocity);
  vehicle.pitch = group.rotation.x;
  vehicle.roll = group.rotation.z;
  if (vehicle instanceof Jet) vehicle.quat.copy(group.quaternion);
  for (const { occupant } of vehicle.seats) occupant?.pos.copy(pos);
}

/** Shows the suspension's travel: a wheel's centre hangs below its connection point. */
function lowerWheels({ parts, group }: Vehicle, { specs, raw, lift }: WheelSet): void {
  specs.forEach(({ visualPart, position }, index) => {
    const part = visualPart === undefined ? undefined : parts[visualPart];
    if (part?.parent === group)
      part.position.y = position[1] + lift - (raw.wheelSuspensionLength(index) ?? 0);
  });
}
