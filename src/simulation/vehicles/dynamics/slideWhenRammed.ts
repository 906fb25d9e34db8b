import type { Vehicle } from '../base/vehicle.ts';
import type { EntryManager, VehicleEntry } from '../host/vehicleEntry.ts';

/** m/s at which a car has come to rest. */
const STILL_SPEED = 0.2;

/** The tyres of a car that nobody drives on slide when another vehicle hits it, until it stands. */
export function slideWhenRammed(
  { physics: { rw } }: EntryManager,
  { entity, body, state, wheels, controls }: VehicleEntry,
): void {
  if (!wheels || entity.kind !== 'car') return;
  if (controls.moveY || state.velocity.length() < STILL_SPEED) {
    wheels.slides = false;
    return;
  }
  for (let n = 0; n < body.numColliders(); n++) {
    rw.contactPairsWith(body.collider(n), (other) => {
      const { vehicle } = (other.parent()?.userData ?? {}) as { readonly vehicle?: Vehicle };
      if (vehicle) wheels.slides = true;
    });
  }
}
