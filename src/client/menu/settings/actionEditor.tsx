import { CONTROL_KEYS, type TouchLayout, UI_KEYS } from '#content/definitions/input/inputBindings.ts';
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import { actionLabel, type BoundAction, touchFor } from '../../bindings/boundActions.ts';
import { actionKeys, keyName } from '../../bindings/keyNames.ts';
import { BUTTON_PLACEMENT, MOVE_STICK, STICK_AXES, STICK_PLACEMENT } from '../../bindings/touchPlacement.ts';
import type { ClientPreferences } from '../../settings/clientPreferences.ts';
import type { ControlPreferences, SavedBinding } from '../../settings/controlPreferences.ts';
import { Disclosure } from '../../ui/disclosure.tsx';
import { Field } from '../../ui/field.tsx';
import { optionsOf, Select } from '../../ui/select.tsx';
import { NumberInput } from '../../ui/textInput.tsx';
import { Note } from '../pageParts.tsx';
import { withBinding, withTouch } from './controlEdits.ts';

const LOCATIONS = optionsOf<NonNullable<TouchLayout['group']>>({
  primary: 'On screen',
  more: 'More controls',
  hidden: 'Hidden',
});
const BEHAVIORS = optionsOf({ hold: 'Hold', toggle: 'Toggle' });
const PLACE_FIELDS = [
  { key: 'x', label: 'X %', min: 0, max: 100, step: 0.05 },
  { key: 'y', label: 'Y %', min: 0, max: 100, step: 0.05 },
  { key: 'size', label: 'Size', min: 36, max: 160, step: 1 },
] as const;

interface ProfileProps {
  readonly profile: InputProfile;
  readonly preferences: ClientPreferences;
  onChange(controls: ControlPreferences): void;
}

type ActionProps = ProfileProps & { readonly action: BoundAction };

/** One action's keys and touch button. */
export function ActionEditor(props: ActionProps) {
  const { profile, preferences, action } = props;
  const summary = (
    <>
      {actionLabel(action)} <kbd>{actionKeys(profile, action.id, preferences)}</kbd>
    </>
  );
  return (
    <Disclosure summary={summary}>
      <div class="control-row">
        {action.type === 'button' ? (
          <KeyField {...props} label="Binding" side="keys" codes={action.keys} />
        ) : (
          <>
            <KeyField {...props} label="Negative binding" side="negative" codes={action.negative} />
            <KeyField {...props} label="Positive binding" side="positive" codes={action.positive} />
          </>
        )}
      </div>
      {STICK_AXES.includes(action.id) ? (
        <Note>Touch uses the movement joystick.</Note>
      ) : (
        <TouchButton {...props} />
      )}
    </Disclosure>
  );
}

export const StickEditor = (props: ProfileProps) => (
  <Disclosure summary="Movement joystick">
    <div class="control-row">
      <PlaceFields {...touchEditing(props, MOVE_STICK)} defaults={STICK_PLACEMENT} />
    </div>
  </Disclosure>
);

interface KeyFieldProps extends ActionProps {
  readonly label: string;
  readonly side: keyof SavedBinding;
  readonly codes: readonly string[];
}

function KeyField({
  profile,
  preferences,
  onChange,
  action,
  label,
  side,
  codes: [current = ''],
}: KeyFieldProps) {
  // An older saved key for lying down may be none of the usual ones.
  const codes = new Set(['', ...CONTROL_KEYS, ...(profile.ui ? UI_KEYS : []), current]);
  return (
    <Field label={label}>
      <Select
        options={[...codes].map((code) => ({ value: code, label: code ? keyName(code) : 'Unbound' }))}
        value={current}
        onChange={(code) =>
          onChange(withBinding(preferences.controls, profile.id, action.id, { [side]: code ? [code] : [] }))
        }
      />
    </Field>
  );
}

interface TouchEditing {
  readonly layout: TouchLayout;
  change(changes: TouchLayout): void;
}

const touchEditing = ({ profile, preferences, onChange }: ProfileProps, id: string): TouchEditing => ({
  layout: touchFor(profile, id, preferences),
  change: (changes) => onChange(withTouch(preferences.controls, profile.id, id, changes)),
});

function TouchButton(props: ActionProps) {
  const { profile, action } = props;
  const { layout, change } = touchEditing(props, action.id);
  // The other buttons of a UI profile fire on release.
  const canBeHeld = action.type === 'button' && (!profile.ui || action.continuous);
  return (
    <div class="control-row">
      <Field label="Touch location">
        <Select options={LOCATIONS} value={layout.group ?? 'more'} onChange={(group) => change({ group })} />
      </Field>
      <PlaceFields layout={layout} change={change} defaults={BUTTON_PLACEMENT} />
      {canBeHeld && (
        <Field label="Touch behavior">
          <Select options={BEHAVIORS} value={layout.mode ?? 'hold'} onChange={(mode) => change({ mode })} />
        </Field>
      )}
    </div>
  );
}

const PlaceFields = ({
  layout,
  change,
  defaults,
}: TouchEditing & { readonly defaults: typeof BUTTON_PLACEMENT }) =>
  PLACE_FIELDS.map(({ key, label, ...range }) => (
    <Field key={key} label={label}>
      <NumberInput
        {...range}
        value={layout[key] ?? defaults[key]}
        onChange={(value) => change({ [key]: value })}
      />
    </Field>
  ));
