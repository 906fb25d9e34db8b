import { clamp } from '#core/math.ts';

/** One setting that a game mode offers in the launcher. */
export interface SessionField {
  readonly id: string;
  readonly label: string;
  /** "boolean" or "select"; anything else is a number. */
  readonly type: string;
  /** Dotted path into the mode's settings. */
  readonly path: string;
  readonly default?: unknown;
  readonly options?: readonly { readonly value: unknown; readonly label: string }[];
  readonly min?: number;
  readonly max?: number;
  readonly step?: number;
}

export interface NumberRule<Otherwise> {
  readonly min: number;
  readonly max: number;
  /** 1 when absent or 0. */
  readonly step?: number;
  /** Stands in for what is no number, as it is. */
  readonly default: Otherwise;
}

/** A number, also one written as text, within its range and on one of its steps. */
export function numberValue<Otherwise>(rule: NumberRule<Otherwise>, value: unknown): number | Otherwise {
  const isNumber = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  const number = isNumber ? Number(value) : Number.NaN;
  if (!Number.isFinite(number)) return rule.default;
  const { min, max } = rule;
  const step = rule.step || 1;
  // Without a lowest number the steps count from 0.
  const start = Number.isFinite(min) ? min : 0;
  return clamp(start + Math.round((clamp(number, min, max) - start) / step) * step, min, max);
}

/** The valid value of a field: the given one, brought into its range, or the field's default. */
export function fieldValue(field: SessionField, value: unknown): unknown {
  const otherwise = field.default;
  if (field.type === 'boolean') return typeof value === 'boolean' ? value : Boolean(otherwise);
  if (field.type === 'select') {
    return field.options?.some((option) => option.value === value) ? value : otherwise;
  }
  const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY, step } = field;
  return numberValue({ min, max, step, default: otherwise }, value);
}
