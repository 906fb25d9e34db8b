import { isWithin } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';

/** Which way a door opens, as the Studio calls it. */
export const DOOR_SWINGS = { away: 'Away from user', fixed: 'Fixed direction' } as const;
export type DoorSwing = keyof typeof DOOR_SWINGS;

export const isDoorSwing = (value: unknown): value is DoorSwing =>
  typeof value === 'string' && Object.hasOwn(DOOR_SWINGS, value);

/** How a hinged leaf moves. Authors may store extra settings alongside these. */
export interface DoorProperties {
  /** Seconds for a full swing. */
  readonly duration: number;
  /** Radians; negative opens in the opposite direction. */
  readonly openAngle: number;
  /** "away" swings away from the character opening it; "fixed" always uses the angle's sign. */
  readonly swing: DoorSwing;
  /** Starts locked. */
  readonly locked: boolean;
  /** The hinged edge; defaults to left. */
  readonly hinge?: 'left' | 'right';
  /** Hinge offset in metres from the leaf's centre plane; defaults to 0. */
  readonly hingeDepth?: number;
}

export const DOOR_DEFAULTS: DoorProperties = Object.freeze({
  duration: 0.65,
  openAngle: Math.PI / 2,
  swing: 'away',
  locked: false,
});

/** Radians. */
export const MAX_OPEN_ANGLE = 0.95 * Math.PI;

/** Applies the defaults and validates the settings; throws on the first error. */
export function doorProperties(given?: unknown): DoorProperties {
  // A non-record, such as the `true` of a plain door, means all defaults.
  const settings: Record<string, unknown> = { ...DOOR_DEFAULTS, ...(isRecord(given) && given) };
  const { duration, openAngle, swing, locked, hinge, hingeDepth } = settings;
  if (hinge !== undefined && hinge !== 'left' && hinge !== 'right') throw new Error('Invalid door hinge');
  if (hingeDepth !== undefined && !isWithin(hingeDepth, -1, 1)) {
    throw new Error('Invalid hinge depth offset');
  }
  if (
    !isWithin(duration, 0.1, 10) ||
    !isWithin(openAngle, -MAX_OPEN_ANGLE, MAX_OPEN_ANGLE) ||
    Math.abs(openAngle) < 0.2 ||
    !isDoorSwing(swing) ||
    typeof locked !== 'boolean'
  ) {
    throw new Error('Invalid door settings');
  }
  return settings as unknown as DoorProperties;
}
