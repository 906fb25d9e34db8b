import { optionsOf } from '#client/ui/select.tsx';
import { DOOR_SWINGS } from '#content/definitions/objects/doors.ts';
import { isStaticPanel } from '#game/sandbox/workflow/presets.ts';
import { bind } from '#studio/shared/forms/bind.ts';
import { CodeField, NumberField, SelectField, TextField, VectorField } from '#studio/shared/forms/fields.tsx';
import { Note } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import {
  applyProperties,
  type DoorFields,
  hasPlaceName,
  propertiesDraft,
  setDoorFields,
} from '../editing/properties.ts';
import type { MapWorkshop, PanelProps } from '../mapWorkshop.ts';

/** Edits the selected object's draft, which reaches the map with "Apply properties" or before the next edit. */
export function PropertiesForm({ workshop }: PanelProps) {
  const draft = propertiesDraft(workshop);
  const { source } = draft;
  const field = bind(workshop, draft);
  function submit(event: Event): void {
    event.preventDefault();
    void workshop.report(() => applyProperties(workshop));
  }
  return (
    // The document's validation judges the values; the browser's would refuse any that is off a field's step.
    <form id="properties" noValidate onSubmit={submit}>
      <fieldset id="property-fields" class="stack" disabled={!source || workshop.testing || workshop.working}>
        <VectorField label="Position X / Y / Z" idPrefix="position-" step={0.1} {...field('position')} />
        <VectorField label="Size X / Y / Z" idPrefix="size-" min={0.01} {...field('size')} />
        <NumberField id="yaw" label="Rotation Y (degrees)" step={15} {...field('yawDegrees')} />
        {isStaticPanel(source) && <ActionButton do="convert-door" />}
        <SelectField
          id="door-hinge"
          label="Door hinge"
          options={optionsOf({ left: 'Left edge', right: 'Right edge' })}
          {...bindDoor(workshop)('hinge')}
        />
        {source?.type === 'door' && <DoorSettings workshop={workshop} />}
        {hasPlaceName(source) && (
          <TextField id="place-name" label="Place name" maxLength={64} {...field('placeName')} />
        )}
        <CodeField id="settings" label="Advanced object settings (JSON)" rows={7} {...field('settings')} />
        <button type="submit" class="main">
          Apply properties
        </button>
      </fieldset>
    </form>
  );
}

function DoorSettings({ workshop }: PanelProps) {
  const field = bindDoor(workshop);
  const locked = field('locked');
  return (
    <div id="door-fields" class="stack">
      <Note>The yellow line shows the hinge. Leave room around the panel for it to swing.</Note>
      <ActionButton do="preview-door" />
      <NumberField
        id="door-hinge-depth"
        label="Hinge depth offset (meters)"
        min={-1}
        max={1}
        step={0.005}
        {...field('hingeDepth')}
      />
      <SelectField
        id="door-locked"
        label="Locked"
        options={optionsOf({ false: 'Unlocked', true: 'Locked' })}
        value={`${locked.value}`}
        onChange={(text) => locked.onChange(text === 'true')}
      />
      <SelectField
        id="door-swing"
        label="Opening direction"
        options={optionsOf(DOOR_SWINGS)}
        {...field('swing')}
      />
      <NumberField
        id="door-angle"
        label="Open angle (degrees)"
        min={-170}
        max={170}
        {...field('openDegrees')}
      />
      <NumberField
        id="door-duration"
        label="Opening time (seconds)"
        min={0.1}
        max={10}
        step={0.05}
        {...field('duration')}
      />
    </div>
  );
}

/** Like `bind`, for the draft's door fields, which are also written into its settings text. */
const bindDoor =
  (workshop: MapWorkshop) =>
  <Name extends keyof DoorFields>(name: Name) => ({
    value: propertiesDraft(workshop).door[name],
    onChange: (value: DoorFields[Name]) =>
      void workshop.report(() => setDoorFields(workshop, { [name]: value })),
  });
