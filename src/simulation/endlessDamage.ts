/** What an infinite hit counts as, so that the sums of health and armour stay finite. */
export const MAX_DAMAGE = 1e9;

/** The damage that a hit's push is calculated from. An infinite one would fling boats and props out of sight. */
export const pushingDamage = (damage: number): number => (damage >= MAX_DAMAGE ? 1000 : damage);
