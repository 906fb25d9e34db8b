// Readers for saved settings. An invalid member falls back to its default without affecting the others.
import { isFiniteNumber } from '#core/checks.ts';
import { clamp } from '#core/math.ts';

/** Clamps a number to its range; texts are not read as numbers. */
export const savedNumber = (value: unknown, lowest: number, highest: number, otherwise: number): number =>
  isFiniteNumber(value) ? clamp(value, lowest, highest) : otherwise;

export const savedChoice = <Choice>(choices: readonly Choice[], value: unknown, otherwise: Choice): Choice =>
  choices.find((choice) => choice === value) ?? otherwise;
