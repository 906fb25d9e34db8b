// The few settings that can be changed while no game starts. The rest of the saved preferences is kept.
import {
  type ClientPreferences,
  clientValues,
  PREFERENCE_RANGES,
  PREFERENCES_KEY,
} from '../../settings/clientPreferences.ts';
import { readSaved, save } from '../../settings/storage.ts';
import { applyTheme, THEMES, themeValue } from '../../settings/theme.ts';
import { makeElement } from '../makeElement.ts';

const sliders = [
  ['volume', 'Master volume'],
  ['sensitivity', 'Mouse sensitivity'],
  ['fov', 'Field of view'],
] as const satisfies readonly (readonly [keyof typeof PREFERENCE_RANGES, string])[];

export function showRecoverySettings(element: HTMLElement): void {
  const page = element.ownerDocument;
  let preferences = clientValues(readSaved(PREFERENCES_KEY, {}));
  const note = makeElement(
    page,
    'p',
    { role: 'status' },
    'Basic preferences are saved for your next launch. Full game settings become available after content is repaired.',
  );
  function change(changes: Partial<ClientPreferences>): void {
    preferences = clientValues({ ...preferences, ...changes });
    if (save(PREFERENCES_KEY, preferences)) {
      applyTheme(preferences.theme, page.documentElement);
      note.textContent = 'Saved. Close this window and Retry after repairing your content.';
    } else note.textContent = 'Settings could not be saved on this device.';
  }

  const dialog = makeElement(
    page,
    'dialog',
    { className: 'recovery-settings panel' },
    makeElement(page, 'h1', {}, 'Settings'),
    note,
  );
  for (const [field, label] of sliders) {
    const { min, max, step } = PREFERENCE_RANGES[field];
    const slider = makeElement(page, 'input', { type: 'range' });
    // The range first: a slider keeps its value within it.
    Object.assign(slider, { min, max, step, value: preferences[field] });
    slider.oninput = () => change({ [field]: slider.valueAsNumber });
    dialog.append(makeElement(page, 'label', {}, label, slider));
  }
  const themes = makeElement(
    page,
    'select',
    {},
    ...THEMES.map((theme) => makeElement(page, 'option', { value: theme }, theme)),
  );
  themes.value = preferences.theme;
  themes.onchange = () => change({ theme: themeValue(themes.value) });
  dialog.append(
    makeElement(page, 'label', {}, 'Theme ', themes),
    makeElement(page, 'button', { onclick: () => dialog.close() }, 'Close'),
  );
  dialog.onclose = () => dialog.remove();
  element.append(dialog);
  dialog.showModal();
}
