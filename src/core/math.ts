export const clamp = (value: number, lo: number, hi: number): number => Math.min(Math.max(value, lo), hi);

const TWO_PI = Math.PI * 2;

/** Wraps an angle to −π..π in constant time. */
export function wrapAngle(angle: number): number {
  if (angle >= -Math.PI && angle <= Math.PI) return angle;
  const remainder = (angle + Math.PI) % TWO_PI;
  return remainder < 0 ? remainder + Math.PI : remainder - Math.PI;
}

export const QUARTER_TURN = Math.PI / 2;

export const nearestQuarterTurn = (angle: number): number => Math.round(angle / QUARTER_TURN) * QUARTER_TURN;

export const isQuarterTurn = (value: unknown): value is number =>
  typeof value === 'number' && Math.abs(Math.sin(2 * value)) <= 0.0001;

/** The heading whose forward direction (sin h, 0, cos h) points along (dx, dz): vehicles, boats, models. */
export const headingFromDir = (dx: number, dz: number): number => Math.atan2(dx, dz);

/** The yaw whose look direction (−sin y, 0, −cos y) points along (dx, dz): characters. */
export const yawFromDir = (dx: number, dz: number): number => Math.atan2(-dx, -dz);

type GroundPoint = Readonly<Record<'x' | 'z', number>>;

/** Horizontal distance in metres, ignoring height. */
export const flatDistance = (a: GroundPoint, b: GroundPoint): number => Math.hypot(a.x - b.x, a.z - b.z);

export function smoothstep(edge0: number, edge1: number, x: number): number {
  const t = clamp((x - edge0) / (edge1 - edge0), 0, 1);
  return t * t * (3 - 2 * t);
}

export const lerp = (from: number, to: number, t: number): number => from + (to - from) * t;

/** Moves a value towards a target by at most `maxChange`. */
export const approach = (value: number, target: number, maxChange: number): number =>
  value + clamp(target - value, -maxChange, maxChange);

/** Turns an angle towards a target the shorter way round, by at most `maxChange`. The result is wrapped. */
export const approachAngle = (angle: number, target: number, maxChange: number): number =>
  wrapAngle(angle + clamp(wrapAngle(target - angle), -maxChange, maxChange));
