import { RotateCcw } from 'lucide';
import { recordKeys } from '#core/plainData.ts';
import { type ClientPreferences, PREFERENCE_RANGES } from '../../settings/clientPreferences.ts';
import { MAX_CHARACTER_SHADOW_DISTANCE, withPreset } from '../../settings/graphicsSettings.ts';
import { Field } from '../../ui/field.tsx';
import { Icon } from '../../ui/icon.tsx';
import { Select, ValueSelect } from '../../ui/select.tsx';
import { Slider, type SliderProps } from '../../ui/slider.tsx';
import { useStore } from '../../ui/store.ts';
import { VoiceSettings } from '../../voice/voiceSettings.tsx';
import type { MenuProps } from '../menuState.ts';
import { Heading, Section } from '../pageParts.tsx';
import { ControlSettings } from './controlSettings.tsx';
import { KeyReference } from './keyReference.tsx';
import { DENSITIES, GENERAL_SLIDERS, GRAPHICS_SELECTS, PRESETS, THEME_OPTIONS } from './settingOptions.ts';

/** The preferences of this computer. The pause menu shows the same page. */
export function SettingsPage({ menu }: MenuProps) {
  useStore(menu);
  const { preferences } = menu;
  const { world } = menu.options;
  const { hud } = preferences;
  const change = (changes: Partial<ClientPreferences>): void => menu.changePreferences(changes);
  const { controls } = world.packages;
  const modeProfileId = world.modeClass?.controls?.ui;
  return (
    <div class="settings-page">
      <Heading title="Settings" text="Client preferences apply immediately and are saved on this browser." />
      <Section title="Controls, graphics & audio">
        <div class="launcher-fields">
          {recordKeys(GENERAL_SLIDERS).map((key) => {
            const { min, max, step } = PREFERENCE_RANGES[key];
            return (
              <SliderField
                key={key}
                {...GENERAL_SLIDERS[key]}
                {...{ min, max, step }}
                value={preferences[key]}
                onChange={(value) => change({ [key]: value })}
              />
            );
          })}
        </div>
        <ControlSettings
          registry={controls}
          preferences={preferences}
          modeProfile={modeProfileId ? controls.get('inputs', modeProfileId) : undefined}
          onChange={(changed) => change({ controls: changed })}
        />
        <button type="button" onClick={() => menu.resetPreferences()}>
          <Icon icon={RotateCcw} />
          Reset settings
        </button>
      </Section>
      <Section title="Voice chat">
        <VoiceSettings
          client={world.voiceClient}
          value={preferences.voice}
          onChange={(voice) => change({ voice })}
        />
      </Section>
      <GraphicsSection menu={menu} />
      <Section title="Appearance">
        <div class="launcher-fields">
          <Field label="Theme">
            <Select
              options={THEME_OPTIONS}
              value={preferences.theme}
              onChange={(theme) => change({ theme })}
            />
          </Field>
        </div>
      </Section>
      <Section
        title="In-game HUD"
        note="Auto uses a compact layout on phones and smaller windows. Touch button size is configured separately."
      >
        <div class="launcher-fields">
          <Field label="HUD detail">
            <Select
              options={DENSITIES}
              value={hud.density}
              onChange={(density) => change({ hud: { ...hud, density } })}
            />
          </Field>
          <SliderField
            label="HUD text size"
            min={0.75}
            max={1.5}
            step={0.05}
            value={hud.scale}
            format={(scale) => `${scale.toFixed(2)}x`}
            onChange={(scale) => change({ hud: { ...hud, scale } })}
          />
        </div>
      </Section>
      <KeyReference world={world} preferences={preferences} />
    </div>
  );
}

function GraphicsSection({ menu }: MenuProps) {
  const { preferences } = menu;
  const { graphicsPreset } = preferences;
  const customize = (changes: Partial<ClientPreferences>): void =>
    menu.changePreferences({ ...changes, graphicsPreset: 'custom' });
  return (
    <Section
      title="Graphics"
      note="These apply to every game and server. Antialiasing takes effect after restarting the game."
    >
      <div class="launcher-fields">
        <Field label="Graphics preset">
          <Select
            options={PRESETS.filter(({ value }) => value !== 'custom' || graphicsPreset === 'custom')}
            value={graphicsPreset}
            onChange={(preset) => menu.changePreferences(withPreset(preferences, preset))}
          />
        </Field>
        {recordKeys(GRAPHICS_SELECTS).map((key) => (
          <Field key={key} label={GRAPHICS_SELECTS[key].label}>
            <ValueSelect
              options={GRAPHICS_SELECTS[key].options}
              value={preferences[key]}
              onChange={(value) => customize({ [key]: value })}
            />
          </Field>
        ))}
        <SliderField
          label="Character shadow distance"
          min={0}
          max={MAX_CHARACTER_SHADOW_DISTANCE}
          step={5}
          value={preferences.characterShadowDistance}
          format={(metres) => `${metres} m`}
          onChange={(characterShadowDistance) => customize({ characterShadowDistance })}
        />
      </div>
    </Section>
  );
}

interface SliderFieldProps extends SliderProps {
  readonly label: string;
  format(value: number): string;
}

function SliderField({ label, format, ...slider }: SliderFieldProps) {
  const text = format(slider.value);
  return (
    <Field label={label} unit={text}>
      <Slider {...slider} aria-label={label} aria-valuetext={text} />
    </Field>
  );
}
