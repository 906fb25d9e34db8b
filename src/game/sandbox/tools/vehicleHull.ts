// Whether the hit boxes of a vehicle fit where it is about to be placed.
import type { VehicleSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import type { HitBox } from '#content/stock/vehicleTypes.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { PLATFORM_THICKNESS } from '#simulation/map/mapRecord.ts';
import { hitBoxRect } from '#simulation/vehicles/base/hitBoxes.ts';
import type { SpawnEntry } from '../catalog/spawnEntry.ts';

/** A box in the world that reaches from the height `bottom` to `top`. */
interface PlacedBox {
  readonly rect: OrientedRect;
  readonly bottom: number;
  readonly top: number;
}

/** In metres. Vehicles stand on what is lower, such as a kerb or a floor. */
const MAX_STEP = 0.3;
/** Metres kept free on each side of a hit box. */
const GAP = 0.05;

/** The definition of the car, tank or aircraft that an entry spawns. */
export function vehicleOf(
  { vehicleDefinitions }: World,
  { kind, content }: SpawnEntry,
): VehicleSpec | undefined {
  if (kind !== 'vehicle' || !vehicleDefinitions.has(content)) return undefined;
  const definition = vehicleDefinitions.get(content);
  return definition.kind === 'boat' ? undefined : definition;
}

/** What a vehicle would start inside, which throws it away. */
export function hullObstacle(
  { map, vehicles }: Pick<World, 'map' | 'vehicles'>,
  { hitBoxes }: Pick<VehicleSpec, 'hitBoxes'>,
  base: V,
  yaw: number,
): 'wall' | 'vehicle' | undefined {
  const hull = boxesAt(hitBoxes, base, yaw);
  if (hull.some((box) => isInWall(map, box))) return 'wall';
  const isInVehicle = vehicles.some(
    ({ removed, def, pos, heading }) =>
      !removed &&
      boxesAt(def.hitBoxes, pos, heading).some((other) => hull.some((box) => overlap(box, other))),
  );
  return isInVehicle ? 'vehicle' : undefined;
}

const boxesAt = (hitBoxes: readonly HitBox[], base: V, yaw: number): PlacedBox[] =>
  hitBoxes.map((box) => ({
    rect: hitBoxRect(box, base, yaw, GAP),
    bottom: base.y + Math.max(box.y - box.h / 2, MAX_STEP),
    top: base.y + box.y + box.h / 2,
  }));

const overlap = (a: PlacedBox, b: PlacedBox): boolean =>
  a.bottom < b.top && b.bottom < a.top && a.rect.overlaps(b.rect);

/** Tests the boxes that bodies collide with, which fill more than the models that rays hit. */
export function isInWall(map: World['map'], box: PlacedBox): boolean {
  const { rect, bottom } = box;
  const { cx, cz, halfLen, halfWid } = rect;
  const reach = Math.hypot(halfLen, halfWid);
  const around = [cx - reach, cz - reach, cx + reach, cz + reach] as const;
  const solids = map.solidIndex.within(...around);
  const platforms = map.platformIndex.within(...around);
  const posts = map.colliderIndex.within(...around);
  return (
    solids.some((solid) => overlap(box, { rect: solid.rect, bottom: solid.minY, top: solid.maxY })) ||
    platforms.some(({ rect, top, thickness = PLATFORM_THICKNESS }) =>
      overlap(box, { rect, bottom: top - thickness, top }),
    ) ||
    posts.some(({ x, z, r, top }) => top > bottom && rect.pushOutCircle({ x, z }, r)) ||
    crossesMesh(map, box)
  );
}

/** A document's walls may be meshes: rays follow the sides and the diagonals. */
function crossesMesh({ staticMeshes }: World['map'], { rect, bottom, top }: PlacedBox): boolean {
  if (!staticMeshes) return false;
  const corners = [-1, 1].flatMap((along) =>
    [-1, 1].map((across) => {
      const { x, z } = rect.toWorld(along * rect.halfLen, across * rect.halfWid);
      return new V(x, (bottom + top) / 2, z);
    }),
  );
  return corners.some((from, n) =>
    corners.slice(n + 1).some((to) => {
      const direction = to.clone().sub(from);
      const length = direction.length();
      return staticMeshes.ray(from, direction.divideScalar(length), length) !== undefined;
    }),
  );
}
