/** Corpse and loot bag settings. */
export interface DeathSettings {
  /** Seconds before a dead player may continue. */
  readonly continueDelay: number;
  /** Seconds before a corpse is replaced by a loot bag. */
  readonly bodyLifetime: number;
  /** Seconds before its loot disappears. */
  readonly lootLifetime: number;
  /** Maximum number of corpses. */
  readonly maxBodies: number;
  /** Maximum number of corpses that are still simulated. */
  readonly maxActiveBodies: number;
  /** Maximum number of loot bags. */
  readonly maxBags: number;
}

/** Modes may override these. */
export const DEATH_DEFAULTS: DeathSettings = Object.freeze<DeathSettings>({
  continueDelay: 1,
  bodyLifetime: 60,
  lootLifetime: 300,
  maxBodies: 40,
  maxActiveBodies: 16,
  maxBags: 120,
});
