type Place = Readonly<Record<'x' | 'z', number>>;

/** Metres over the ground, whatever lies between the heights. */
export const flatDistance = (a: Place, b: Place): number => Math.hypot(a.x - b.x, a.z - b.z);
