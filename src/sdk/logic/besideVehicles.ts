import type { VehicleSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import type { HitBox } from '#content/stock/vehicleTypes.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { PackageApi } from '#game/packages/packageApi.ts';
import { hullObstacle } from '#game/sandbox/tools/vehicleHull.ts';
import { waterSurface } from '#simulation/map/waterSurface.ts';
import { hitBoxRect } from '#simulation/vehicles/base/hitBoxes.ts';

/** Vehicles that are spawned in one place stand in a row, on the same side of a shore. In metres. */
const ROW = { gap: 0.6, height: 3, eye: 1, margin: 2, ford: 0.3, reach: 30 };

/** A free place beside the vehicles that already stand at this one: inside each other, none could drive. */
export function besideVehicles(
  { gameplay: { vehicles }, world }: PackageApi,
  type: string,
  at: Vector3Like,
): Vector3Like {
  /** Empty for an unknown type, of which `create` complains. */
  const hullOf = (type: string): readonly HitBox[] =>
    (vehicles.list().includes(type) && (vehicles.definition(type) as Partial<VehicleSpec>).hitBoxes) || [];
  const { x, y, z } = at;
  const hitBoxes = hullOf(type);
  // Wrecks are in nobody's way.
  const neighbours = vehicles.all({ alive: true }).filter(({ pos }) => Math.abs(pos.y - y) < ROW.height);
  const others = neighbours.flatMap(({ typeId, pos, heading }) =>
    hullOf(typeId).map((box) => hitBoxRect(box, pos, heading)),
  );
  const isTaken = (place: Vector3Like): boolean =>
    hitBoxes.some((box) => others.some((other) => other.overlaps(hitBoxRect(box, place, 0, ROW.gap))));
  const map = neighbours[0]?.world.map;
  if (!map || !isTaken(at)) return at;

  const surfaceAt = (aside: number): { readonly height: number; readonly isWater: boolean } => {
    const ground = world.groundHeight(x + aside, z, y);
    const water = waterSurface(map, x + aside, z);
    return { height: Math.max(ground, water), isWater: ground < water - ROW.ford };
  };
  const here = surfaceAt(0);
  const placeAt = (aside: number, lift = 0): V =>
    new V(x + aside, y + surfaceAt(aside).height - here.height + lift, z);
  for (let aside = 1; Math.abs(aside) < ROW.reach; aside = aside > 0 ? -aside : 1 - aside) {
    const place = placeAt(aside);
    const isLevel = Math.abs(place.y - y) <= Math.min(Math.abs(aside) / 2, ROW.height);
    if (!isLevel || surfaceAt(aside).isWater !== here.isWater || isTaken(place)) continue;
    // Neither behind a wall nor over the edge of a roof.
    const end = placeAt(aside + Math.sign(aside) * ROW.margin, ROW.eye);
    const isOpen = !hullObstacle({ map, vehicles: [] }, { hitBoxes }, place, 0);
    if (isOpen && world.lineOfSight(placeAt(0, ROW.eye), end)) return place;
  }
  return at;
}
