import type { ActionAvailability } from '#game/sandbox/construction/availability.ts';
import {
  type ConstructionAction,
  type ConstructionSettings,
  ROPE_METRES,
} from '#game/sandbox/construction/constructionSettings.ts';
import { takeDecimalComma } from '../../ui/decimalComma.ts';
import { Field } from '../../ui/field.tsx';
import { type Option, optionsOf, Select } from '../../ui/select.tsx';
import type { ConstructionFields } from './spawnMenu.ts';
import type { ViewProps } from './viewProps.ts';

const ACTIONS = optionsOf<ConstructionAction>({
  grab: 'Move / rotate / throw',
  freeze: 'Freeze in place',
  unfreeze: 'Unfreeze',
  weld: 'Weld two objects together',
  hinge: 'Join with a hinge',
  rope: 'Join with a rope',
  wire: 'Wire a switch / trigger to a light or door',
});
const AXES = optionsOf<ConstructionSettings['axis']>({ x: 'X · red', y: 'Y · up', z: 'Z · blue' });
const WIRE_INPUTS = optionsOf<ConstructionSettings['input']>({
  power: 'Follow switch on / off',
  on: 'Turn on',
  off: 'Turn off',
  toggle: 'Toggle',
});

const withReason = (label: string, reason: string): string => (reason ? `${label} — ${reason}` : label);

const actionOptions = (availability: readonly ActionAvailability[]): Option<ConstructionAction>[] =>
  ACTIONS.map((option) => {
    const known = availability.find(({ id }) => id === option.value);
    if (!known) return option;
    const { label, enabled, reason } = known;
    return { ...option, label: withReason(label, reason), disabled: !enabled, title: reason };
  });

/** A reason that holds for every action, such as aiming at nothing, is given once. */
function unavailableLine(availability: readonly ActionAvailability[]): string {
  const [first] = availability;
  if (availability.length > 1 && availability.every(({ reason }) => reason === first?.reason))
    return first?.reason ?? '';
  return availability
    .filter(({ enabled }) => !enabled)
    .map(({ label, reason }) => `${label}: ${reason}`)
    .join(' · ');
}

export const GravitySettings = (props: ViewProps) => (
  <div class="spawn-gravity">
    <ConstructionForm {...props} />
    <Presets {...props} />
  </div>
);

function ConstructionForm({ menu, content }: ViewProps) {
  const { fields } = menu;
  const listed = content.status.construction?.availability;
  const availability: readonly ActionAvailability[] = Array.isArray(listed) ? listed : [];
  const unavailable = unavailableLine(availability);
  const select = <Name extends 'action' | 'axis' | 'input'>(
    name: Name,
    options: readonly Option<ConstructionFields[Name]>[],
  ) => (
    <Select
      name={name}
      options={options}
      value={fields[name]}
      onChange={(value) => menu.setFields({ [name]: value })}
    />
  );
  return (
    <section>
      <h2>Advanced construction presets</h2>
      <p>
        Move and rotate directly with the gun. Fixed objects preview before committing; dynamic objects retain
        physics grabbing.
      </p>
      <p class="spawn-unavailable" hidden={!unavailable}>
        {unavailable}
      </p>
      <p>
        Choose an action, close this menu, then aim and click. Connections take two clicks. Right click
        cancels the first selection.
      </p>
      <Field label="Action">{select('action', actionOptions(availability))}</Field>
      {fields.action === 'hinge' && (
        <Field label="Hinge axis (first object's local direction)">{select('axis', AXES)}</Field>
      )}
      {fields.action === 'rope' && (
        <Field label="Rope maximum length (meters)">
          <input
            type="number"
            name="length"
            {...ROPE_METRES}
            step={0.1}
            value={fields.length}
            onBeforeInput={takeDecimalComma}
            onInput={({ currentTarget }) => menu.setFields({ length: currentTarget.value })}
          />
        </Field>
      )}
      {fields.action === 'wire' && <Field label="Wire behavior">{select('input', WIRE_INPUTS)}</Field>}
      <p>
        Only your spawned props and workshop objects can be joined or frozen. Wiring needs workshop
        components. Map walls and vehicles are not construction parts.
      </p>
      <button type="button" class="main" onClick={() => menu.applyAction()}>
        Use selected action
      </button>
    </section>
  );
}

const Presets = ({ menu, content }: ViewProps) => (
  <section>
    <h2>Reusable behavior presets</h2>
    {content.presets.map(({ id = '', label, enabled, reason }) => (
      <button
        key={label}
        type="button"
        class="spawn-preset"
        disabled={!enabled}
        title={reason || 'Places a new supported object; does not alter the selected object'}
        onClick={() => menu.choosePreset(id)}
      >
        {enabled ? `Place ${label} preset` : withReason(label, reason)}
      </button>
    ))}
    <p>
      Sound / Storage: unavailable — no supported behavior API. Static-map door conversion is available in Map
      Studio.
    </p>
  </section>
);
