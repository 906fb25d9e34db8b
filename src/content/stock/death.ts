/** What becomes of the dead. */
export interface DeathSettings {
  /** Seconds until who died may go on. */
  readonly continueDelay: number;
  /** Seconds that a body lies before only a bag is left of it. */
  readonly bodyLifetime: number;
  /** Seconds that its belongings lie. */
  readonly lootLifetime: number;
  readonly maxBodies: number;
  /** Bodies that still move. */
  readonly maxActiveBodies: number;
  readonly maxBags: number;
}

/** As long as a mode says nothing else. */
export const DEATH_DEFAULTS: DeathSettings = Object.freeze<DeathSettings>({
  continueDelay: 1,
  bodyLifetime: 60,
  lootLifetime: 300,
  maxBodies: 40,
  maxActiveBodies: 16,
  maxBags: 120,
});
