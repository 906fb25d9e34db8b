import { isColor, isVector3Tuple, isWithin } from '#core/checks.ts';
import { isPlainRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';

/**
 * A map's lighting. Colours are linear 0xRRGGBB, without sRGB conversion; intensities are authored values that the
 * renderer scales to its own units.
 */
export interface LightingSettings {
  /** The exposure before tone mapping. */
  readonly exposure: number;
  readonly sun: number;
  /** Hemisphere light intensity. */
  readonly sky: number;
  readonly sunColor: number;
  /** Hemisphere light colour from above. */
  readonly skyColor: number;
  /** Hemisphere light colour from below. */
  readonly groundColor: number;
  /** Sky colour, when no day cycle is running. */
  readonly background: number;
  readonly fog: number;
  /** Metres. */
  readonly fogNear: number;
  /** Metres. */
  readonly fogFar: number;
  /** From the sun's target to the sun, in metres; its length is the sun's distance. */
  readonly sunDirection: Vector3Tuple;
}

export const LIGHTING_DEFAULTS: LightingSettings = Object.freeze({
  exposure: 0.85,
  sun: 1,
  sky: 0.32,
  sunColor: 0xfff1dd,
  skyColor: 0xdcecff,
  groundColor: 0x44483d,
  background: 0xa7cbd6,
  fog: 0xa7cbd6,
  fogNear: 90,
  fogFar: 340,
  sunDirection: Object.freeze([35, 60, 25] as const),
});

interface Rule {
  readonly allows: (value: unknown) => boolean;
  readonly problem: string;
}

const strength = (key: keyof LightingSettings, low: number, high: number): Rule => ({
  allows: (value) => isWithin(value, low, high),
  problem: `Lighting ${key} must be ${low}–${high}`,
});

const color = (key: keyof LightingSettings): Rule => ({
  allows: isColor,
  problem: `Invalid lighting color ${key}`,
});

const RULES: Readonly<Record<keyof LightingSettings, Rule>> = {
  exposure: strength('exposure', 0.1, 3),
  sun: strength('sun', 0, 5),
  sky: strength('sky', 0, 2),
  sunColor: color('sunColor'),
  skyColor: color('skyColor'),
  groundColor: color('groundColor'),
  background: color('background'),
  fog: color('fog'),
  fogNear: strength('fogNear', 0, 10000),
  fogFar: strength('fogFar', 1, 20000),
  sunDirection: {
    allows: (value) => isVector3Tuple(value, -10000, 10000) && Math.hypot(...value) >= 0.001,
    problem: 'Invalid sun direction',
  },
};

/** Validates a patch and merges it over a base into a new object. Throws on the first error. */
export function lightingSettings(
  patch: unknown = {},
  base: LightingSettings = LIGHTING_DEFAULTS,
): LightingSettings {
  if (!isPlainRecord(patch)) throw new Error('Expected lighting settings');
  const merged: Record<string, unknown> = { ...base };
  for (const key of Object.keys(patch)) {
    if (!Object.hasOwn(RULES, key)) throw new Error(`Unknown lighting setting: ${key}`);
    const rule = RULES[key as keyof LightingSettings];
    if (!rule.allows(patch[key])) throw new Error(rule.problem);
    merged[key] = patch[key];
  }
  const settings = merged as unknown as LightingSettings;
  if (settings.fogFar <= settings.fogNear) throw new Error('Fog far distance must exceed near distance');
  const [x, y, z] = settings.sunDirection;
  return { ...settings, sunDirection: [x, y, z] };
}

const ATMOSPHERE_KEYS = new Set(['sky', 'fog', 'light', 'lighting']);

/** The lighting settings of a map's atmosphere; throws on the first error. */
export function atmosphereLighting(atmosphere: unknown = {}): LightingSettings {
  if (!isPlainRecord(atmosphere)) throw new Error('Expected lighting settings');
  const unknownKey = Object.keys(atmosphere).find((key) => !ATMOSPHERE_KEYS.has(key));
  if (unknownKey !== undefined) throw new Error(`Unknown atmosphere setting: ${unknownKey}`);
  const { sky, fog, light, lighting } = atmosphere;
  if (light !== undefined && !isWithin(light, 0, 5)) throw new Error('Invalid atmosphere light');
  const legacySettings = {
    ...(sky !== undefined && { background: sky }),
    ...(fog !== undefined && { fog }),
    ...(light !== undefined && { sun: light }),
  };
  return lightingSettings(lighting || {}, lightingSettings(legacySettings));
}
