import type { Vector3Like } from '#core/vector.ts';
import type { VehicleWorld } from './vehicleState.ts';

/** Terrain height in metres below which the sea is too deep for a vehicle. */
const SEA_FLOOR = -0.3;
/** Metres above the water at which a vehicle is lost. */
const DITCHING_HEIGHT = 0.25;

/** Whether there is water over terrain lower than `floor`. A map without water may have dry land that low. */
export const isSea = (world: VehicleWorld, x: number, z: number, floor = SEA_FLOOR): boolean =>
  world.map.heightAt(x, z) < floor && world.waveHeight(x, z) > -Infinity;

/**
 * Whether the sea destroys a vehicle of this kind at the point while the water is that high; by default as it is now.
 * Tanks drive on over the sea floor.
 */
export const isLostAtSea = (
  world: VehicleWorld,
  kind: string,
  { x, y, z }: Vector3Like,
  water = world.waveHeight(x, z),
): boolean => kind !== 'tank' && isSea(world, x, z) && y < water + DITCHING_HEIGHT;
