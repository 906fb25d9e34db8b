import { isWithin } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';

/** How a hinged leaf moves. Whoever writes a door may keep settings of their own beside these. */
export interface DoorProperties {
  /** Seconds for a full swing. */
  readonly duration: number;
  /** Radians; a negative angle turns the other way. */
  readonly openAngle: number;
  /** "away" turns from whoever opens the door, "fixed" always turns by the angle as it stands. */
  readonly swing: 'away' | 'fixed';
  readonly locked: boolean;
  /** The edge that the leaf turns about; the left one when absent. */
  readonly hinge?: 'left' | 'right';
  /** Metres from the middle of the leaf's thickness to its hinge; 0 when absent. */
  readonly hingeDepth?: number;
}

export const DOOR_DEFAULTS: DoorProperties = Object.freeze({
  duration: 0.65,
  openAngle: Math.PI / 2,
  swing: 'away',
  locked: false,
});

const WIDEST_ANGLE = 0.95 * Math.PI;

/** The given settings over the defaults; throws the first problem. */
export function doorProperties(given?: unknown): DoorProperties {
  // Anything but a record, like the `true` of a plain door, has no settings of its own.
  const settings: Record<string, unknown> = { ...DOOR_DEFAULTS, ...(isRecord(given) && given) };
  const { duration, openAngle, swing, locked, hinge, hingeDepth } = settings;
  if (hinge !== undefined && hinge !== 'left' && hinge !== 'right') throw new Error('Invalid door hinge');
  if (hingeDepth !== undefined && !isWithin(hingeDepth, -1, 1)) {
    throw new Error('Invalid hinge depth offset');
  }
  if (
    !isWithin(duration, 0.1, 10) ||
    !isWithin(openAngle, -WIDEST_ANGLE, WIDEST_ANGLE) ||
    Math.abs(openAngle) < 0.2 ||
    (swing !== 'away' && swing !== 'fixed') ||
    typeof locked !== 'boolean'
  ) {
    throw new Error('Invalid door settings');
  }
  return settings as unknown as DoorProperties;
}
