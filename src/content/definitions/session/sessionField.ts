import { clamp } from '#core/math.ts';

/** One setting that a game mode offers in the launcher. */
export interface SessionField {
  /** Unique within the mode. */
  readonly id: string;
  readonly label: string;
  /** "boolean" or "select"; anything else is a number. */
  readonly type: string;
  /** Dotted path into the mode's settings. */
  readonly path: string;
  /** The value unless the host chooses another. */
  readonly default?: unknown;
  /** The choices of a "select". */
  readonly options?: readonly { readonly value: unknown; readonly label: string }[];
  /** The smallest number. */
  readonly min?: number;
  /** The largest number. */
  readonly max?: number;
  /** Numbers are rounded to it; defaults to 1. */
  readonly step?: number;
}

export interface NumberRule<Fallback> {
  readonly min: number;
  readonly max: number;
  /** Defaults to 1 when absent or 0. */
  readonly step?: number;
  /** Returned unchanged for non-numeric input. */
  readonly default: Fallback;
}

/** Parses a number or numeric string, clamps it to the range and snaps it to the step. */
export function numberValue<Fallback>(rule: NumberRule<Fallback>, value: unknown): number | Fallback {
  const isNumber = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  const number = isNumber ? Number(value) : Number.NaN;
  if (!Number.isFinite(number)) return rule.default;
  const { min, max } = rule;
  const step = rule.step || 1;
  // Without a finite minimum, steps count from 0.
  const start = Number.isFinite(min) ? min : 0;
  return clamp(start + Math.round((clamp(number, min, max) - start) / step) * step, min, max);
}

/** Returns the value coerced to the field's range, or the field's default. */
export function fieldValue(field: SessionField, value: unknown): unknown {
  const fallback = field.default;
  if (field.type === 'boolean') return typeof value === 'boolean' ? value : Boolean(fallback);
  if (field.type === 'select') {
    return field.options?.some((option) => option.value === value) ? value : fallback;
  }
  const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY, step } = field;
  return numberValue({ min, max, step, default: fallback }, value);
}
