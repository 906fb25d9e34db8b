import type { VehicleWorld } from './vehicleState.ts';

/** Terrain height in metres below which the sea is too deep for a vehicle. */
const SEA_FLOOR = -0.3;

/** Whether there is water over terrain lower than `floor`. A map without water may have dry land that low. */
export const isSea = (world: VehicleWorld, x: number, z: number, floor = SEA_FLOOR): boolean =>
  world.map.heightAt(x, z) < floor && world.waveHeight(x, z) > -Infinity;
