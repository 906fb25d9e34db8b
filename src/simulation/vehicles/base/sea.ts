import type { Vector3Like } from '#core/vector.ts';
import type { VehicleWorld } from './vehicleState.ts';

/** Terrain height in metres below which the sea is too deep for a vehicle. */
const SEA_FLOOR = -0.3;
/**
 * Metres of water in a lake that are too deep for a vehicle. NPCs plan their way through shallower water, down to the
 * depth that people can wade, and stray from it in bends.
 */
const LAKE_DEPTH = 2.5;
/** Metres above the water at which a vehicle is lost. */
const DITCHING_HEIGHT = 0.25;
/** Metres by which the springs let a vehicle that lands sink into what carries it. */
const MAX_SAG = 0.5;

/** Whether the ground lies below the sea and lower than `floor`, or too deep in a lake. */
export const isSea = (
  { map }: VehicleWorld,
  x: number,
  z: number,
  floor = SEA_FLOOR,
  ground = map.heightAt(x, z),
): boolean =>
  (map.ocean !== false && ground < floor) || ground < (map.waterHeightAt?.(x, z) ?? -Infinity) - LAKE_DEPTH;

/**
 * Whether the water destroys a vehicle of this kind at the point while it is that high; by default as it is now. Tanks
 * drive on over the bottom, and others over bridges that the waves reach.
 */
export const isLostAtSea = (
  world: VehicleWorld,
  kind: string,
  { x, y, z }: Vector3Like,
  water = world.waveHeight(x, z),
): boolean =>
  kind !== 'tank' &&
  y < water + DITCHING_HEIGHT &&
  isSea(world, x, z, SEA_FLOOR, world.landingHeight(x, z, y + MAX_SAG));
