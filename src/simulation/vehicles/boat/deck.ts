// The geometry of a boat's deck and hull. Spots are in the boat's local space.
import type { BoatSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { BoatState } from './boatState.ts';

/** Metres below and above the deck within which a falling character lands. */
const LANDING = { below: 0.7, above: 0.05 };
/** Metres behind the stern and ahead of the bow from which a swimmer can climb in. The hull keeps them at a distance. */
const END_REACH = 0.4;
/** Metres between the hull and a swimmer. */
const SWIMMER_MARGIN = 0.35;
/** Closer than this, in metres, a circle's centre counts as inside the hull. */
const INSIDE = 0.001;

const local = new V();

export const hullRadius = ({ minX, maxX, minY, maxY, minZ, maxZ }: BoatSpec['hull']): number =>
  Math.hypot(Math.max(-minX, maxX), Math.max(-minY, maxY), Math.max(-minZ, maxZ));

export function inHull({ type: { hull, deckY } }: BoatState, { x, y, z }: V, fromAboard = false): boolean {
  const top = fromAboard ? Math.min(deckY, hull.maxY) : hull.maxY;
  return x > hull.minX && x < hull.maxX && y > hull.minY && y < top && z > hull.minZ && z < hull.maxZ;
}

export function clampToDeck({ type: { deck, deckY } }: BoatState, { x, z }: V, out: V): V {
  return out.set(clamp(x, deck.minX, deck.maxX), deckY, clamp(z, deck.minZ, deck.maxZ));
}

export function landingSpot(boat: BoatState, point: V): V | undefined {
  if (!boat.afloat) return undefined;
  const { landing, hull, deck, deckY } = boat.type;
  const { x, y, z } = boat.toLocal(point, local);
  // Authored boats of any size have the rowboat's landing area and their preset's hull, unless they name others.
  const isOver = [landing, hull, deck].some(
    ({ minX, maxX, minZ, maxZ }) => x >= minX && x <= maxX && z >= minZ && z <= maxZ,
  );
  const isLevel = y >= deckY - LANDING.below && y <= deckY + LANDING.above;
  return isOver && isLevel ? clampToDeck(boat, local, new V()) : undefined;
}

export function climbSpot(boat: BoatState, point: V): V | undefined {
  if (!boat.afloat) return undefined;
  const { hull, climbReach } = boat.type;
  const { x, z } = boat.toLocal(point, local);
  const isBeside = Math.abs(x) <= hull.maxX + climbReach;
  return isBeside && z >= hull.minZ - END_REACH && z <= hull.maxZ + END_REACH
    ? clampToDeck(boat, local, new V())
    : undefined;
}

export function pushFromCircle(boat: BoatState, centreX: number, centreZ: number, radius: number): void {
  const { hull } = boat.type;
  const cos = Math.cos(boat.heading);
  const sin = Math.sin(boat.heading);
  const x = (centreX - boat.x) * cos - (centreZ - boat.z) * sin;
  const z = (centreX - boat.x) * sin + (centreZ - boat.z) * cos;
  const distance = local
    .set(x - clamp(x, hull.minX, hull.maxX), 0, z - clamp(z, hull.minZ, hull.maxZ))
    .length();
  if (distance >= radius) return;
  if (distance < INSIDE) local.set(x >= 0 ? radius : -radius, 0, 0);
  else local.setLength(radius - distance);
  boat.x -= local.x * cos + local.z * sin;
  boat.z -= local.z * cos - local.x * sin;
  boat.speed /= 2;
}

export function pushOut(boat: BoatState, point: V): void {
  const { hull } = boat.type;
  const { x, y: feet, z } = boat.toLocal(point, local);
  // On a pier, for example, or below a boat that somebody lifts.
  if (feet >= hull.maxY || feet + CHARACTER.height <= hull.minY) return;
  const minX = hull.minX - SWIMMER_MARGIN;
  const maxX = hull.maxX + SWIMMER_MARGIN;
  const minZ = hull.minZ - SWIMMER_MARGIN;
  const maxZ = hull.maxZ + SWIMMER_MARGIN;
  if (x <= minX || x >= maxX || z <= minZ || z >= maxZ) return;
  const side = x >= 0 ? 1 : -1;
  const aside = side > 0 ? maxX - x : x - minX;
  const ahead = Math.min(maxZ - z, z - minZ);
  // At bow and stern also aside, so that a boat passes the swimmers in its way instead of pushing them along.
  if (ahead < aside) local.set(x + side * ahead, feet, maxZ - z < z - minZ ? maxZ : minZ);
  else local.setX(x + side * aside);
  const { y } = point;
  boat.toWorld(local, point).setY(y);
}
