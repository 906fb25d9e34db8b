import { useState } from 'preact/hooks';
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import type { ControlRegistry } from '#simulation/controls/controlRegistry.ts';
import { boundActions } from '../../bindings/boundActions.ts';
import { conflictText, controlConflicts } from '../../bindings/controlConflicts.ts';
import { hasStick } from '../../bindings/touchPlacement.ts';
import type { ClientPreferences } from '../../settings/clientPreferences.ts';
import type { ControlPreferences } from '../../settings/controlPreferences.ts';
import { Disclosure } from '../../ui/disclosure.tsx';
import { Field } from '../../ui/field.tsx';
import { optionsOf, Select } from '../../ui/select.tsx';
import { NumberInput } from '../../ui/textInput.tsx';
import { Note } from '../pageParts.tsx';
import { ActionEditor, StickEditor } from './actionEditor.tsx';
import { withoutProfile } from './controlEdits.ts';

const TOUCH_OPTIONS = optionsOf<ControlPreferences['touch']>({
  auto: 'Automatic',
  on: 'Always on',
  off: 'Off',
});
const HANDS = optionsOf({ right: 'Right handed', left: 'Left handed' });

interface ControlSettingsProps {
  readonly registry: Pick<ControlRegistry, 'list' | 'get'>;
  readonly preferences: ClientPreferences;
  /** The running mode's own UI profile. */
  readonly modeProfile: InputProfile | undefined;
  onChange(controls: ControlPreferences): void;
}

/** The editor of key bindings and touch layouts, for every installed input profile. */
export const ControlSettings = (props: ControlSettingsProps) => (
  <Disclosure summary="Keyboard and touch customization" class="boxed control-settings">
    <Note>
      Controls are saved on this device. Each installed profile can have its own bindings and touch layout.
      Menu shortcuts take priority, so avoid conflicting bindings. Touch button positions are percentages of
      the landscape play area; More keeps less-used actions off the main screen.
    </Note>
    <TouchSettings {...props} />
    <ProfileChoice {...props} />
  </Disclosure>
);

function TouchSettings({ preferences: { controls }, onChange }: ControlSettingsProps) {
  const change = (changes: Partial<ControlPreferences>): void => onChange({ ...controls, ...changes });
  return (
    <div class="launcher-fields">
      <Field label="Touch controls">
        <Select options={TOUCH_OPTIONS} value={controls.touch} onChange={(touch) => change({ touch })} />
      </Field>
      <Field label="Handedness">
        <Select
          options={HANDS}
          value={controls.leftHanded ? 'left' : 'right'}
          onChange={(hand) => change({ leftHanded: hand === 'left' })}
        />
      </Field>
      <Field label="Touch look sensitivity">
        <NumberInput
          min={0.25}
          max={3}
          step={0.05}
          value={controls.lookSensitivity}
          onChange={(lookSensitivity) => change({ lookSensitivity })}
        />
      </Field>
      <Field label="Control scale">
        <NumberInput
          min={0.65}
          max={1.5}
          step={0.05}
          value={controls.scale}
          onChange={(scale) => change({ scale })}
        />
      </Field>
    </div>
  );
}

function ProfileChoice({ registry, preferences, modeProfile, onChange }: ControlSettingsProps) {
  const [options] = useState(() => registry.list('inputs').map(({ id, label }) => ({ value: id, label })));
  const [id, setId] = useState(options[0]?.value);
  if (id === undefined) return null;
  const profile = registry.get('inputs', id);
  const others = [
    registry.get('inputs', 'interface'),
    ...(modeProfile && modeProfile.id !== id ? [modeProfile] : []),
  ];
  const conflicts = conflictText(others.flatMap((other) => controlConflicts(profile, other, preferences)));
  const editing = { profile, preferences, onChange };
  return (
    <>
      <div class="launcher-fields control-profile">
        <Field label="Input profile">
          <Select options={options} value={id} onChange={setId} />
        </Field>
        <button type="button" onClick={() => onChange(withoutProfile(preferences.controls, id))}>
          Reset this profile
        </button>
      </div>
      <p class="launcher-warning control-conflicts" role="status" hidden={!conflicts}>
        {conflicts}
      </p>
      <div key={id} class="control-actions">
        {boundActions(profile, preferences).map((action) => (
          <ActionEditor key={action.id} {...editing} action={action} />
        ))}
        {hasStick(profile) && <StickEditor {...editing} />}
      </div>
    </>
  );
}
