/** Who is a member of what: one bit each. */
export const G = {
  /** The map, door leaves and placed kits. */
  STATIC: 1,
  /** Loose props and world objects. */
  PROP: 2,
  /** Dropped items. */
  PILE: 4,
  /** People on foot. */
  CHAR: 8,
  GRENADE: 16,
  /** Vehicles and boats. */
  VEHICLE: 32,
  /** The bodies of the dead. */
  CORPSE: 64,
} as const;

const EVERYTHING = 0xffff;

/**
 * The group value of a collider or a ray: what it belongs to in the upper half, what it meets in the lower. Two of
 * them touch when each meets something that the other belongs to.
 */
export const collisionGroup = (membership: number, filter: number): number =>
  ((membership << 16) | filter) >>> 0;

/**
 * People meet neither the map nor vehicles here: their own movement keeps them out of walls, and vehicles run them
 * over by a rule of their own.
 */
export const GROUPS = {
  static: collisionGroup(G.STATIC, EVERYTHING),
  prop: collisionGroup(G.PROP, G.STATIC | G.PROP | G.PILE | G.CHAR | G.GRENADE | G.VEHICLE | G.CORPSE),
  pile: collisionGroup(G.PILE, G.STATIC | G.PROP | G.PILE | G.VEHICLE),
  char: collisionGroup(G.CHAR, G.PROP | G.GRENADE),
  grenade: collisionGroup(G.GRENADE, G.STATIC | G.PROP | G.CHAR | G.VEHICLE),
  vehicle: collisionGroup(G.VEHICLE, G.STATIC | G.VEHICLE | G.PROP | G.PILE | G.GRENADE | G.CORPSE),
  /** Rays that look for props, world objects and the dead. */
  hitProps: collisionGroup(EVERYTHING, G.PROP | G.CORPSE),
} as const;
