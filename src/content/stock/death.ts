import { isWithin } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';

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

const MAX_COUNT = 1000;
const MAX_SECONDS = 86_400;

const isValid = (key: string, value: unknown): boolean =>
  key.startsWith('max')
    ? Number.isInteger(value) && isWithin(value, 0, MAX_COUNT)
    : isWithin(value, 0, MAX_SECONDS);

/** Validates overrides and returns them merged over `base`. */
export function deathSettings(overrides: unknown = {}, base = DEATH_DEFAULTS): DeathSettings {
  if (!isRecord(overrides)) throw new Error('Death settings must be an object');
  for (const [key, value] of Object.entries(overrides)) {
    if (!Object.hasOwn(DEATH_DEFAULTS, key)) throw new Error(`Unknown death setting: ${key}`);
    if (!isValid(key, value)) throw new Error(`Invalid death setting: ${key}`);
  }
  return Object.freeze({ ...base, ...overrides });
}
