/** Collision membership bits. */
export const G = {
  /** The map, door leaves and placed kits. */
  STATIC: 1,
  /** Loose props and world objects. */
  PROP: 2,
  /** Dropped items. */
  PILE: 4,
  /** Characters on foot. */
  CHAR: 8,
  GRENADE: 16,
  /** Vehicles and boats. */
  VEHICLE: 32,
  CORPSE: 64,
} as const;

const ALL_GROUPS = 0xffff;

/**
 * Packs the interaction groups of a collider or ray: membership in the upper 16 bits, filter in the lower. Two interact
 * if each one's filter matches the other's membership.
 */
export const collisionGroup = (membership: number, filter: number): number =>
  ((membership << 16) | filter) >>> 0;

/**
 * Characters collide with neither the map nor vehicles here: their own movement code handles walls, and vehicles run
 * them over by a separate rule.
 */
export const GROUPS = {
  static: collisionGroup(G.STATIC, ALL_GROUPS),
  prop: collisionGroup(G.PROP, G.STATIC | G.PROP | G.PILE | G.CHAR | G.GRENADE | G.VEHICLE | G.CORPSE),
  /** Dropped items don't rest on each other: most are smaller than their boxes, and would hang in the air. */
  pile: collisionGroup(G.PILE, G.STATIC | G.PROP | G.VEHICLE),
  char: collisionGroup(G.CHAR, G.PROP | G.GRENADE),
  grenade: collisionGroup(G.GRENADE, G.STATIC | G.PROP | G.CHAR | G.VEHICLE),
  /** A grenade that is still inside its thrower's capsule. */
  releasedGrenade: collisionGroup(G.GRENADE, G.STATIC | G.PROP | G.VEHICLE),
  vehicle: collisionGroup(G.VEHICLE, G.STATIC | G.VEHICLE | G.PROP | G.PILE | G.GRENADE | G.CORPSE),
  corpse: collisionGroup(G.CORPSE, G.STATIC | G.PROP | G.VEHICLE),
  /** For raycasts against props, world objects and corpses. */
  hitProps: collisionGroup(ALL_GROUPS, G.PROP | G.CORPSE),
  /** For raycasts against props and world objects alone. */
  looseProps: collisionGroup(ALL_GROUPS, G.PROP),
  /** For the tool gun's raycasts. */
  toolRay: collisionGroup(ALL_GROUPS, G.STATIC | G.PROP | G.VEHICLE),
} as const;

/** The bits that tell the trunks of corpses apart. */
const TRUNK_BITS = { first: 7, count: 9 };

/** The groups of the nth corpse's trunk: a corpse that touches those of others, but not itself. */
export function trunkGroups(n: number): number {
  const { first, count } = TRUNK_BITS;
  const own = 1 << (first + (n % count));
  const others = (ALL_GROUPS << first) & ALL_GROUPS & ~own;
  return collisionGroup(G.CORPSE | own, G.STATIC | G.PROP | G.VEHICLE | others);
}
