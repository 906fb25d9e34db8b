type Place = Readonly<Record<'x' | 'z', number>>;

/** Horizontal distance in metres, ignoring height. */
export const flatDistance = (a: Place, b: Place): number => Math.hypot(a.x - b.x, a.z - b.z);
