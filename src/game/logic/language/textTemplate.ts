// Texts with numbered placeholders, such as "Kills: {1} of {2}".
import type { Displayed } from './services.ts';
import { type BlockArg, slot, text } from './slots.ts';

export const MAX_TEMPLATE_SLOTS = 24;
export const TEMPLATE_FIELD = text('TEMPLATE', '');
const PLACEHOLDER = /\{([1-9]\d*)\}/g;

/** The distinct placeholder numbers, in order of first appearance. */
export const templateSlots = (template: unknown): number[] =>
  typeof template === 'string'
    ? [...new Set(Array.from(template.matchAll(PLACEHOLDER), ([, n]) => Number(n)))]
    : [];

export const templateArguments = (template: unknown): BlockArg[] => [
  TEMPLATE_FIELD,
  ...templateSlots(template)
    .filter((n) => n <= MAX_TEMPLATE_SLOTS)
    .map((n) => slot(`VALUE_${n}`, 'Value')),
];

export const interpolateText = (template: string, resolve: (n: number) => string): string =>
  template.replace(PLACEHOLDER, (_, n) => resolve(Number(n)));

/** A value's display form as players read it. */
export const displayText = (value: Displayed, unset = ''): string =>
  typeof value === 'boolean' ? (value ? 'Yes' : 'No') : String(value ?? unset);
