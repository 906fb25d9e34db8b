export interface PhysicsSettings {
  /** m/s²: people who jump or fall. */
  readonly gravity: number;
  /** m/s²: thrown rocks, grenades without a rigid body, and effect particles that name none. */
  readonly rockGravity: number;
  /** m/s²: rigid bodies, and so vehicles, props and corpses. */
  readonly bodyGravity: number;
  /** Metres between the samples of the physics ground. */
  readonly groundCell: number;
  /** Metres: the side of the cells in which the map's solids become one collider each. */
  readonly staticChunk: number;
  /** Impulse a damage point: the shove of a bullet or blade. */
  readonly bulletPush: number;
  /** Impulse per 100 damage points, at the centre of an explosion. */
  readonly blastPush: number;
  /** So many props of one kind fit in a world. */
  readonly maxPropsPerType: number;
}

/** The gravities of the world, the resolution of its physics ground, and how hard hits push. */
export const PHYSICS: PhysicsSettings = {
  gravity: 18,
  rockGravity: 14,
  bodyGravity: 9.81,
  groundCell: 2,
  staticChunk: 160,
  bulletPush: 0.35,
  blastPush: 60,
  maxPropsPerType: 400,
};
