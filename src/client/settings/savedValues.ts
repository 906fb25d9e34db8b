// How saved settings are read back: a member that isn't valid costs itself alone.
import { clamp } from '#core/math.ts';
import { isRecord } from '#core/plainData.ts';

export const savedRecord = (value: unknown): Readonly<Record<string, unknown>> =>
  isRecord(value) ? value : {};

/** The number brought into its range; texts are not read as numbers. */
export const savedNumber = (value: unknown, lowest: number, highest: number, otherwise: number): number =>
  typeof value === 'number' && Number.isFinite(value) ? clamp(value, lowest, highest) : otherwise;

export const savedChoice = <Choice>(choices: readonly Choice[], value: unknown, otherwise: Choice): Choice =>
  choices.find((choice) => choice === value) ?? otherwise;
