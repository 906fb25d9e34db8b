// The few settings that can be changed while no game starts. The rest of the saved preferences is kept.

import { makeElement } from '#client/ui/makeElement.ts';
import { type ClientPreferences, clientValues, PREFERENCES_KEY } from '../../settings/clientPreferences.ts';
import { readSaved, save } from '../../settings/storage.ts';
import { applyTheme, THEMES, themeValue } from '../../settings/theme.ts';
import { makeSlider, PREFERENCE_SLIDERS } from '../makeSlider.ts';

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
  for (const [field, label] of PREFERENCE_SLIDERS) {
    dialog.append(makeSlider(page, label, field, preferences[field], (value) => change({ [field]: value })));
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
