// Random places where a person can stand. They depend on the map alone, so that a seed keeps its place.
import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { BuiltMap, Solid } from '#simulation/map/builtMap.ts';
import { PLATFORM_THICKNESS } from '#simulation/map/mapRecord.ts';
import type { MeshTriangle } from '#simulation/map/staticMeshes.ts';
import { waterSurface } from '#simulation/map/waterSurface.ts';

/** Metres around something solid in which most runs start. */
const NEAR = 3;
/** Metres that a place keeps from solids, beyond the body's radius. */
const MARGIN = 0.05;
/** Metres above the feet below which a solid is part of the floor. */
const FLOOR_MARGIN = 0.02;
/** Metres from the map's edge, behind which nothing is built for players. */
const FROM_EDGE = 12;
/** Metres of water in which a run may start: farther out there is nothing to find. */
const MAX_DEPTH = 3;
const MAX_ATTEMPTS = 1000;
/** How many runs start beside something solid; the others start anywhere. */
const BESIDE_SOLID = 0.8;

export interface Place {
  readonly feet: V;
  /** The yaw that faces what is beside it; undefined on open ground. */
  readonly yaw?: number;
  /** Whether the water there is deep; the feet are at its surface then. */
  readonly swims: boolean;
}

type Random = () => number;

interface Fixed {
  readonly solids: readonly Solid[];
  readonly triangles: readonly MeshTriangle[];
}

const fixedOf = new WeakMap<BuiltMap, Fixed>();

function fixedIn(map: BuiltMap): Fixed {
  let fixed = fixedOf.get(map);
  if (!fixed) {
    const solids = [...new Set([...map.solidIndex.cells.values()].flat())];
    fixed = {
      solids: solids.filter(({ dynamicDoor, dynamicObject }) => !dynamicDoor && !dynamicObject),
      triangles: map.staticMeshes?.triangles ?? [],
    };
    fixedOf.set(map, fixed);
  }
  return fixed;
}

export function randomPlace(map: BuiltMap, random: Random): Place {
  for (let attempt = 0; attempt < MAX_ATTEMPTS; attempt++) {
    const place = random() < BESIDE_SOLID ? besideSolid(map, random) : anywhere(map, random);
    if (!place) continue;
    const { x, y, z } = place.feet;
    const surface = waterSurface(map, x, z);
    const swims = surface - y > CHARACTER.swimDepth;
    if (surface - y > MAX_DEPTH) continue;
    if (swims) place.feet.y = surface;
    if (isFree(map, place.feet)) return { ...place, swims };
  }
  throw new Error('The map has no room for a person');
}

const pick = <Value>(values: readonly Value[], random: Random): Value | undefined =>
  values[Math.floor(random() * values.length)];

function besideSolid(map: BuiltMap, random: Random): Omit<Place, 'swims'> | undefined {
  const { solids, triangles } = fixedIn(map);
  const target =
    triangles.length > 0 && random() < 0.7
      ? pointOfTriangle(pick(triangles, random), random)
      : pointOfSolid(pick(solids, random), random);
  if (!target) return undefined;
  const angle = random() * 2 * Math.PI;
  const distance = CHARACTER.radius + random() * NEAR;
  const [x, z] = [target.x + Math.sin(angle) * distance, target.z + Math.cos(angle) * distance];
  const y = pick(
    floorsAt(map, x, z).filter((floor) => Math.abs(floor - target.y) < NEAR),
    random,
  );
  return y === undefined ? undefined : { feet: new V(x, y, z), yaw: angle };
}

function pointOfSolid(solid: Solid | undefined, random: Random): V | undefined {
  if (!solid) return undefined;
  const { rect, minY, maxY } = solid;
  const { x, z } = rect.toWorld((2 * random() - 1) * rect.halfLen, (2 * random() - 1) * rect.halfWid);
  return new V(x, minY + random() * (maxY - minY), z);
}

function pointOfTriangle(triangle: MeshTriangle | undefined, random: Random): V | undefined {
  if (!triangle) return undefined;
  const { a, b, c } = triangle.tri;
  return a.clone().lerp(b, random()).lerp(c, random());
}

function anywhere(map: BuiltMap, random: Random): Omit<Place, 'swims'> {
  const { minX, maxX, minZ, maxZ } = map.bounds;
  const x = minX + random() * (maxX - minX);
  const z = minZ + random() * (maxZ - minZ);
  return { feet: new V(x, pick(floorsAt(map, x, z), random), z) };
}

/** The ground, and the floors above it. */
function floorsAt(map: BuiltMap, x: number, z: number): number[] {
  const ground = map.heightAt(x, z);
  const platforms = map.platformsAt(x, z).filter(({ rect }) => rect.contains(x, z));
  const built = [...platforms.map(({ top }) => top), ...(map.staticMeshes?.heights(x, z) ?? [])];
  return [ground, ...built.filter((y) => y > ground)];
}

function isFree(map: BuiltMap, { x, y, z }: V): boolean {
  const { radius, height } = CHARACTER;
  const { minX, maxX, minZ, maxZ } = map.bounds;
  const fromEdge = Math.min(x - minX, maxX - x, z - minZ, maxZ - z);
  if (fromEdge < FROM_EDGE) return false;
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
      .some(({ rect, top }) => overlaps(top - PLATFORM_THICKNESS, top) && rect.contains(x, z, reach)) &&
    hasRoomAmongMeshes(map, x, y, z, reach)
  );
}

/** Metres above the feet at which rays look for meshes around the body. */
const LOWEST_RAY = 0.3;
const RAY_HEIGHTS = [LOWEST_RAY, 0.9, 1.5];
const RAYS = 12;
const UP = new V(0, 1, 0);

function hasRoomAmongMeshes(
  { staticMeshes }: BuiltMap,
  x: number,
  y: number,
  z: number,
  reach: number,
): boolean {
  if (!staticMeshes) return true;
  const around = Array.from({ length: RAYS }, (_, n) => (n / RAYS) * 2 * Math.PI);
  const rises = staticMeshes.ray(new V(x, y + MARGIN, z), UP, CHARACTER.height);
  return (
    !rises &&
    !around.some((angle) => {
      const outwards = new V(Math.sin(angle), 0, Math.cos(angle));
      const edge = new V(x, y + LOWEST_RAY, z).addScaledVector(outwards, reach);
      return (
        RAY_HEIGHTS.some((up) => staticMeshes.ray(new V(x, y + up, z), outwards, reach)) ||
        staticMeshes.ray(edge, UP, CHARACTER.height - LOWEST_RAY)
      );
    })
  );
}
