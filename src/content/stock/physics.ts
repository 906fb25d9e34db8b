interface PhysicsSettings {
  /** m/s², for characters. */
  readonly gravity: number;
  /** m/s², for thrown rocks, grenades without a rigid body, and particles by default. */
  readonly rockGravity: number;
  /** m/s², for rigid bodies: vehicles, props and corpses. */
  readonly bodyGravity: number;
  /** m/s², for shells and rockets that define none. */
  readonly ordnanceGravity: number;
  /** Sample spacing of the physics heightfield, in metres. */
  readonly groundCell: number;
  /** Size in metres of the chunks whose static solids are merged into one collider. */
  readonly staticChunk: number;
  /** Impulse per damage point of a bullet or melee hit. */
  readonly bulletPush: number;
  /** Impulse per 100 damage points, at the centre of an explosion. */
  readonly blastPush: number;
  /** Per world. */
  readonly maxPropsPerType: number;
}

/** Gravity, physics ground resolution and hit impulses. */
export const PHYSICS: PhysicsSettings = {
  gravity: 18,
  rockGravity: 14,
  bodyGravity: 9.81,
  ordnanceGravity: 9.8,
  groundCell: 2,
  staticChunk: 160,
  bulletPush: 0.35,
  blastPush: 60,
  maxPropsPerType: 400,
};
