import type { MapRecord } from './mapRecord.ts';

/** The height of the water, −Infinity where there is none. `sea` is the height of the sea, by default without waves. */
export const waterSurface = (
  { ocean, waterHeightAt }: Pick<MapRecord, 'ocean' | 'waterHeightAt'>,
  x: number,
  z: number,
  sea = 0,
): number => Math.max(waterHeightAt?.(x, z) ?? -Infinity, ocean === false ? -Infinity : sea);
