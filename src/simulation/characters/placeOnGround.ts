import { detachFromBoat } from './boats.ts';
import { placeHitBox } from './hitBox.ts';
import { leaveVehicle } from './leaveVehicle.ts';
import type { Person } from './person.ts';

interface Point {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

/**
 * Puts somebody on the highest ground there that can be stepped onto from the point, out of whatever they sit in. The
 * dead are only moved.
 */
export function placeOnGround(person: Person, point: Point): void {
  const { world, pos } = person;
  const isPlace = Number.isFinite(point.x + point.y + point.z);
  if (!isPlace) world.guard.report('The placing of a character', new Error('the place is not finite'));
  leaveVehicle(person);
  detachFromBoat(person);
  const { x, y, z } = isPlace ? point : pos;
  person.controllerState = {};
  person.viewPlacement++;
  pos.set(x, world.groundHeight(x, z, y), z);
  if (person.alive) person.setState('ground');
  placeHitBox(person);
}
