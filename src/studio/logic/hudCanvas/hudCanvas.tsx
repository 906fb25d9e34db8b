import { useState } from 'preact/hooks';
import { ElementHost } from '#client/ui/elementHost.tsx';
import { Field } from '#client/ui/field.tsx';
import { optionsOf, Select } from '#client/ui/select.tsx';
import { useStore } from '#client/ui/store.ts';
import { NumberInput, TextInput } from '#client/ui/textInput.tsx';
import type { HudElement } from '#content/definitions/ui/hudDocument.ts';
import type { HudSetting } from '#game/logic/language/blockDefinition.ts';
import { hudElementSettings, titleCase } from '#game/logic/language/hudLayout.ts';
import type { HudStage } from './hudStage.ts';

const SCREENS = optionsOf<string>({
  '16/9': 'Desktop 16:9',
  '4/3': 'Tablet 4:3',
  '9/16': 'Phone portrait',
  '19.5/9': 'Phone landscape',
});
/** The settings that a row or column panel takes over for its elements. */
const FREE_PLACEMENT = new Set(['anchor', 'x', 'y']);

/** The HUD layout canvas: the stage, and beside it the picked element's settings. */
export function HudCanvas({ stage, hidden }: { readonly stage: HudStage; readonly hidden: boolean }) {
  useStore(stage);
  const [screen, setScreen] = useState('16/9');
  const { picked, testing, callbacks } = stage;
  const element = picked?.element;
  const whyDisabled = ({ key }: HudSetting): string | undefined => {
    if (testing) return 'Close the test to edit the layout';
    return FREE_PLACEMENT.has(key) && picked?.parentFlow !== 'free'
      ? 'Its panel places this element'
      : undefined;
  };
  return (
    <div id="logic-hud-canvas" hidden={hidden}>
      <div class="hud-frame" style={{ '--ratio': screen }}>
        <ElementHost element={stage.element} />
      </div>
      <div class="hud-inspector">
        <Field label="Screen">
          <Select aria-label="Preview screen" options={SCREENS} value={screen} onChange={setScreen} />
        </Field>
        <div class="hud-picked">
          <strong>{element ? titleCase(element.kind) : 'Select an element'}</strong>
          <button
            type="button"
            disabled={!element}
            title={element ? undefined : 'Select an element'}
            onClick={() => element && callbacks.reveal(element.id)}
          >
            Edit block
          </button>
        </div>
        <fieldset aria-label="Element settings" hidden={!element}>
          {element &&
            hudElementSettings(element.kind).map((setting) => (
              <Field key={setting.key} label={setting.label}>
                <SettingControl
                  {...{ setting, element }}
                  reason={whyDisabled(setting)}
                  onChange={(value) => callbacks.edit(element.id, { [setting.field.name]: value })}
                />
              </Field>
            ))}
        </fieldset>
      </div>
    </div>
  );
}

interface SettingProps {
  readonly setting: HudSetting;
  readonly element: HudElement;
  readonly reason: string | undefined;
  onChange(value: string | number): void;
}

function SettingControl({ setting: { key, field }, element, reason, onChange }: SettingProps) {
  const value = element[key as keyof HudElement] ?? '';
  const common = { 'data-hud-field': field.name, disabled: reason !== undefined, title: reason, onChange };
  if (field.options) {
    const options = field.options.map(([label, option]) => ({ label, value: option }));
    return <Select {...common} options={options} value={String(value)} />;
  }
  if (field.type === 'field_number') {
    return <NumberInput {...common} min={field.min} max={field.max} step={1} value={Number(value)} />;
  }
  return <TextInput {...common} maxLength={key === 'label' ? 80 : 1000} value={String(value)} />;
}
