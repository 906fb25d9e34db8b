import { DEATH_DEFAULTS, type DeathSettings } from '#content/stock/death.ts';
import { isWithin } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';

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
