// The few settings that can be changed while no game starts. The rest of the saved preferences is kept.
import { render } from 'preact';
import { useState } from 'preact/hooks';
import {
  type ClientPreferences,
  clientValues,
  PREFERENCE_RANGES,
  savedPreferences,
  savePreferences,
} from '../../settings/clientPreferences.ts';
import { applyTheme, THEMES } from '../../settings/theme.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { Field } from '../../ui/field.tsx';
import { makeElement } from '../../ui/makeElement.ts';
import { Select } from '../../ui/select.tsx';
import { Slider } from '../../ui/slider.tsx';

const SLIDERS = [
  ['volume', 'Master volume'],
  ['sensitivity', 'Mouse sensitivity'],
  ['fov', 'Field of view'],
] as const;

export function showRecoverySettings(element: HTMLElement): void {
  const host = element.appendChild(makeElement(element.ownerDocument, 'div', { className: 'dialog-host' }));
  const close = (): void => {
    render(null, host);
    host.remove();
  };
  render(<RecoverySettings onClose={close} />, host);
}

function RecoverySettings({ onClose }: { readonly onClose: () => void }) {
  const [preferences, setPreferences] = useState(savedPreferences);
  const [note, setNote] = useState(
    'Basic preferences are saved for your next launch. Full game settings become available after content is repaired.',
  );
  function change(changes: Partial<ClientPreferences>): void {
    const changed = clientValues({ ...preferences, ...changes });
    setPreferences(changed);
    if (savePreferences(preferences, changed)) {
      applyTheme(changed.theme);
      setNote('Saved. Close this window and Retry after repairing your content.');
    } else setNote('Settings could not be saved on this device.');
  }
  const closeButton = (
    <button type="button" onClick={onClose}>
      Close
    </button>
  );
  return (
    <Dialog title="Settings" class="recovery-settings" onClose={onClose} actions={closeButton}>
      <p role="status">{note}</p>
      {SLIDERS.map(([key, label]) => {
        const { min, max, step } = PREFERENCE_RANGES[key];
        return (
          <Field key={key} label={label}>
            <Slider
              {...{ min, max, step }}
              value={preferences[key]}
              onChange={(value) => change({ [key]: value })}
            />
          </Field>
        );
      })}
      <Field label="Theme ">
        <Select
          options={THEMES.map((theme) => ({ value: theme, label: theme }))}
          value={preferences.theme}
          onChange={(theme) => change({ theme })}
        />
      </Field>
    </Dialog>
  );
}
