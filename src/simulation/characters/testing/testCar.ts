/*
 * Builds a car from fixed answers and seats the driver in it, so that tests can watch through
 * `crew` who leaves.
 */
import { V } from '#core/vector.ts';
import { Object3D } from '#scene/three.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { RideableVehicle } from '../rideables.ts';

/** A moving car with the given driver; `crew` holds who is aboard. */
export function testCar(
  driver: Character,
  fields: Partial<RideableVehicle> = {},
): { car: RideableVehicle; crew: Set<unknown> } {
  const crew = new Set<unknown>([driver]);
  const car: RideableVehicle = {
    pos: new V(),
    vel: new V(1, 2, 3),
    alive: true,
    typeId: 'car',
    heading: 0,
    def: { name: 'Car', radius: 2 },
    world: driver.world,
    kind: 'car',
    group: new Object3D(),
    camera() {},
    canExit: () => false,
    exitSpot: () => new V(3, 0, 0),
    exit: () => false,
    switchSeat: () => false,
    seatEye: (_, out) => out.set(0, 2, 0),
    // An override of this in `fields`, which is spread last, leaves `crew` unchanged when somebody
    // gets out.
    removeOccupant: (character) => void crew.delete(character),
    ...fields,
  };
  // Needs the finished car, overrides included; the driver takes seat 0.
  driver.enterVehicle(car, 0);
  return { car, crew };
}
