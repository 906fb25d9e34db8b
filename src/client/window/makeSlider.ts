import { makeElement } from '#client/ui/makeElement.ts';
import { PREFERENCE_RANGES } from '../settings/clientPreferences.ts';

type Field = keyof typeof PREFERENCE_RANGES;

/** The preferences that are numbers, by the names that players know. */
export const PREFERENCE_SLIDERS = [
  ['volume', 'Master volume'],
  ['sensitivity', 'Mouse sensitivity'],
  ['fov', 'Field of view'],
] as const satisfies readonly (readonly [Field, string])[];

/** A slider for a number among the player's preferences, under its name. */
export function makeSlider(
  page: Document,
  label: string,
  field: Field,
  value: number,
  onChange: (value: number) => void,
): HTMLLabelElement {
  const { min, max, step } = PREFERENCE_RANGES[field];
  const slider = makeElement(page, 'input', { type: 'range' });
  // The range first: a slider keeps its value within it.
  Object.assign(slider, { min, max, step, value });
  slider.oninput = () => onChange(slider.valueAsNumber);
  return makeElement(page, 'label', {}, label, slider);
}
