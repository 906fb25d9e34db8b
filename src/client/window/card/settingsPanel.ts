import { makeElement } from '#client/ui/makeElement.ts';
import { withPreset } from '../../settings/graphicsSettings.ts';
import { themeValue } from '../../settings/theme.ts';
import { makeSlider, PREFERENCE_SLIDERS } from '../makeSlider.ts';
import type { Choices } from '../preferences.ts';

const PRESETS = { low: 'Low', medium: 'Medium (laptops)', high: 'High' };
const THEMES = { system: 'System', light: 'Light', dark: 'Dark' };

function makeSelect(
  page: Document,
  label: string,
  options: Readonly<Record<string, string>>,
  value: string,
  onChange: (value: string) => void,
): HTMLLabelElement {
  const select = makeElement(
    page,
    'select',
    {},
    ...Object.entries(options).map(([id, text]) => makeElement(page, 'option', { value: id }, text)),
  );
  select.value = value;
  select.onchange = () => onChange(select.value);
  return makeElement(page, 'label', {}, label, select);
}

/** A few of the player's preferences; each change applies at once. */
export function settingsPanel(page: Document, choices: Choices): HTMLElement {
  const { graphicsPreset, theme } = choices.get();
  // Whoever has values of their own keeps them until they choose a preset.
  const presets = graphicsPreset === 'custom' ? { ...PRESETS, custom: 'Custom' } : PRESETS;
  return makeElement(
    page,
    'section',
    { className: 'settings' },
    makeElement(page, 'h2', {}, 'Settings'),
    makeSelect(page, 'Graphics preset', presets, graphicsPreset, (preset) =>
      choices.change(withPreset(choices.get(), preset)),
    ),
    // The volume joins them with the first sound.
    ...PREFERENCE_SLIDERS.filter(([field]) => field !== 'volume').map(([field, label]) =>
      makeSlider(page, label, field, choices.get()[field], (value) => choices.change({ [field]: value })),
    ),
    makeSelect(page, 'Theme', THEMES, theme, (value) => choices.change({ theme: themeValue(value) })),
  );
}
