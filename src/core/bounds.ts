/** A rectangle on the ground, in metres. */
export interface Bounds {
  minX: number;
  maxX: number;
  minZ: number;
  maxZ: number;
}

/** Metres from a point inside to the nearest edge; negative outside. */
export const distanceToEdge = (
  { minX, maxX, minZ, maxZ }: Readonly<Bounds>,
  { x, z }: { readonly x: number; readonly z: number },
): number => Math.min(x - minX, maxX - x, z - minZ, maxZ - z);
