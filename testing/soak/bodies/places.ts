// Random places where a person can stand. They depend on the map alone, so that a seed keeps its place.
import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { BuiltMap, Solid } from '#simulation/map/builtMap.ts';
import { waterSurface } from '#simulation/map/waterSurface.ts';

/** Metres around a solid in which most runs start. */
const NEAR = 3;
/** Metres that a place keeps from solids, beyond the body's radius. */
const MARGIN = 0.05;
/** Metres above the feet below which a solid is part of the floor. */
const FLOOR_MARGIN = 0.02;
const MAX_ATTEMPTS = 1000;
/** How many runs start beside a solid; the others start anywhere. */
const BESIDE_SOLID = 0.8;

export interface Place {
  readonly feet: V;
  /** The yaw that faces the solid beside it; undefined on open ground. */
  readonly yaw?: number;
}

const solidsOf = new WeakMap<BuiltMap, readonly Solid[]>();

function fixedSolids(map: BuiltMap): readonly Solid[] {
  let solids = solidsOf.get(map);
  if (!solids) {
    const all = new Set([...map.solidIndex.cells.values()].flat());
    solids = [...all].filter(({ dynamicDoor, dynamicObject }) => !dynamicDoor && !dynamicObject);
    solidsOf.set(map, solids);
  }
  return solids;
}

export function randomPlace(map: BuiltMap, random: () => number): Place {
  for (let attempt = 0; attempt < MAX_ATTEMPTS; attempt++) {
    const place = random() < BESIDE_SOLID ? besideSolid(map, random) : anywhere(map, random);
    if (place && isFree(map, place.feet)) return place;
  }
  throw new Error('The map has no room for a person');
}

function besideSolid(map: BuiltMap, random: () => number): Place | undefined {
  const solids = fixedSolids(map);
  const solid = solids[Math.floor(random() * solids.length)];
  if (!solid) return undefined;
  const { rect, minY, maxY } = solid;
  const within = (half: number): number => (2 * random() - 1) * (half + NEAR);
  const { x, z } = rect.toWorld(within(rect.halfLen), within(rect.halfWid));
  const target = rect.toWorld((2 * random() - 1) * rect.halfLen, (2 * random() - 1) * rect.halfWid);
  const floors = floorsAt(map, x, z).filter((y) => y > minY - NEAR && y < maxY + NEAR);
  const y = floors[Math.floor(random() * floors.length)];
  return y === undefined ? undefined : { feet: new V(x, y, z), yaw: Math.atan2(x - target.x, z - target.z) };
}

function anywhere(map: BuiltMap, random: () => number): Place {
  const { minX, maxX, minZ, maxZ } = map.bounds;
  const x = minX + random() * (maxX - minX);
  const z = minZ + random() * (maxZ - minZ);
  const floors = floorsAt(map, x, z);
  return { feet: new V(x, floors[Math.floor(random() * floors.length)], z) };
}

const floorsAt = (map: BuiltMap, x: number, z: number): number[] => {
  const ground = map.heightAt(x, z);
  const platforms = map.platformsAt(x, z).filter(({ rect }) => rect.contains(x, z));
  const built = [...platforms.map(({ top }) => top), ...(map.staticMeshes?.heights(x, z) ?? [])];
  return [ground, ...built.filter((y) => y > ground)];
};

function isFree(map: BuiltMap, { x, y, z }: V): boolean {
  const { radius, height, standDepth } = CHARACTER;
  if (waterSurface(map, x, z, 0) - y > standDepth) return false;
  const reach = radius + MARGIN;
  const overlaps = (minY: number, maxY: number): boolean => maxY > y + FLOOR_MARGIN && minY < y + height;
  return (
    !map.solidIndex
      .within(x - reach, z - reach, x + reach, z + reach, [])
      .some(({ rect, minY, maxY }) => overlaps(minY, maxY) && rect.contains(x, z, reach)) &&
    !map
      .collidersAt(x, z)
      .some((post) => post.top > y && Math.hypot(x - post.x, z - post.z) < post.r + reach) &&
    !map
      .platformsAt(x, z)
      .some(
        ({ rect, top }) => overlaps(top - 0.3, top) && top > y + FLOOR_MARGIN && rect.contains(x, z, reach),
      ) &&
    map.staticMeshes?.fits(x, z, y, height, reach, 0) !== false
  );
}
