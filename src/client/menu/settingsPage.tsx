import { useMemo, useState } from 'preact/hooks';
import { SHOOTER_INPUT } from '#content/definitions/input/builtinInputs.ts';
import { interfaceProfile } from '#simulation/playerInput/inputProfiles.ts';
import { type ClientPreferences, PREFERENCE_RANGES } from '../settings/clientPreferences.ts';
import { withPreset } from '../settings/graphicsSettings.ts';
import { ElementHost } from '../ui/elementHost.tsx';
import { Field } from '../ui/field.tsx';
import { Select } from '../ui/select.tsx';
import { Slider } from '../ui/slider.tsx';
import { keyList } from './keys/keyList.ts';
import type { MenuModel } from './menuModel.ts';

const SLIDERS = [
  ['sensitivity', 'Mouse sensitivity'],
  ['fov', 'Field of view'],
] as const;
const PRESETS = [
  { value: 'low', label: 'Low' },
  { value: 'medium', label: 'Medium (laptops)' },
  { value: 'high', label: 'High' },
];
const THEMES = [
  { value: 'system', label: 'System' },
  { value: 'light', label: 'Light' },
  { value: 'dark', label: 'Dark' },
] as const;

export function SettingsPage({ menu }: { readonly menu: MenuModel }) {
  const [preferences, setPreferences] = useState(menu.preferences);
  function change(changes: Partial<ClientPreferences>): void {
    menu.changePreferences(changes);
    setPreferences(menu.preferences);
  }
  const keys = useMemo(() => {
    const profiles = { body: SHOOTER_INPUT, interface: interfaceProfile(menu.options.world) };
    return keyList(document, profiles, { get: () => menu.preferences, change });
  }, [menu]);
  const { graphicsPreset, theme } = preferences;
  return (
    <>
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
      <Field label="Graphics preset">
        <Select
          options={graphicsPreset === 'custom' ? [...PRESETS, { value: 'custom', label: 'Custom' }] : PRESETS}
          value={graphicsPreset}
          onChange={(preset) => change(withPreset(preferences, preset))}
        />
      </Field>
      <Field label="Theme">
        <Select options={THEMES} value={theme} onChange={(theme) => change({ theme })} />
      </Field>
      <ElementHost element={keys} />
    </>
  );
}
