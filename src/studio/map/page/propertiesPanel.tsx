import { optionsOf } from '#client/ui/select.tsx';
import { isStaticPanel, mapPresetAvailability } from '#game/sandbox/workflow/presets.ts';
import { CodeField, NumberField, SelectField, TextField, VectorField } from '../../shared/forms/fields.tsx';
import { Note, Section } from '../../shared/forms/panels.tsx';
import { ActionButton } from '../../shared/page/actionButton.tsx';
import {
  applyProperties,
  type DoorFields,
  hasPlaceName,
  type PropertiesDraft,
  propertiesDraft,
  selectionLine,
  setDoorFields,
} from '../editing/properties.ts';
import { members, selectedObject } from '../editing/selection.ts';
import { convertToDoor, toggleSolid } from '../editing/selectionEdits.ts';
import type { MapWorkshop } from '../workshop.ts';

interface Props {
  readonly workshop: MapWorkshop;
}

/** The selection's exact values, presets, rotation and scale. */
export function SelectionProperties({ workshop }: Props) {
  const set = (fields: Partial<MapWorkshop>) => void workshop.report(() => Object.assign(workshop, fields));
  return (
    <>
      <h2>Properties</h2>
      <p id="selection" class="selection-line">
        {selectionLine(workshop)}
      </p>
      <Presets workshop={workshop} />
      <PropertiesForm workshop={workshop} />
      <Section title="Rotate selection" open>
        <NumberField
          id="rotate-degrees"
          label="Degrees about its center (groups keep their layout)"
          step={15}
          value={workshop.rotateDegrees}
          onChange={(rotateDegrees) => set({ rotateDegrees })}
        />
        <ActionButton do="rotate" />
      </Section>
      <Section title="Scale selection" open>
        <NumberField
          id="scale-factor"
          label="Size multiplier"
          min={0.01}
          max={100}
          step={0.1}
          value={workshop.scaleFactor}
          onChange={(scaleFactor) => set({ scaleFactor })}
        />
        <ActionButton do="scale-selection" />
        <Note>
          Enlarges or shrinks uniformly, keeping the bottom of the selection on its resting plane. Undo
          restores it.
        </Note>
      </Section>
    </>
  );
}

function Presets({ workshop }: Props) {
  const context = { count: members(workshop).length, testing: workshop.testing, busy: workshop.working };
  const object = selectedObject(workshop);
  return (
    <Section id="presets" title="Applicable presets">
      <Note>
        Spawn and Gravity share placement controls: wheel up/down raises/lowers the ghost, Alt + wheel adjusts
        1 cm, [ / ] previews rotation. Click spawns or commits; right click / Escape resets height. Right
        click with a free cursor enters the world. These settings are optional advanced operations.
      </Note>
      <div class="item-list presets">
        {mapPresetAvailability(object, context).map(({ id, label, enabled, reason }) => (
          <button
            key={id}
            type="button"
            data-preset={id}
            disabled={!enabled}
            title={reason}
            aria-pressed={id === 'solid' && enabled ? object?.properties?.solid !== false : undefined}
            onClick={() =>
              void workshop.report(() => (id === 'solid' ? toggleSolid : convertToDoor)(workshop))
            }
          >
            {reason ? `${label} — ${reason}` : label}
          </button>
        ))}
      </div>
    </Section>
  );
}

function PropertiesForm({ workshop }: Props) {
  const draft = propertiesDraft(workshop);
  const { source, door } = draft;
  const set = (fields: Partial<PropertiesDraft>) => void workshop.report(() => Object.assign(draft, fields));
  const setDoor = (fields: Partial<DoorFields>) =>
    void workshop.report(() => setDoorFields(workshop, fields));
  function submit(event: Event): void {
    event.preventDefault();
    void workshop.report(() => applyProperties(workshop));
  }
  return (
    // The document's validation judges the values; the browser's would refuse any that is off a field's step.
    <form id="properties" noValidate onSubmit={submit}>
      <fieldset id="property-fields" class="stack" disabled={!source || workshop.testing || workshop.working}>
        <VectorField
          label="Position X / Y / Z"
          idPrefix="position-"
          step={0.1}
          value={draft.position}
          onChange={(position) => set({ position })}
        />
        <VectorField
          label="Size X / Y / Z"
          idPrefix="size-"
          min={0.01}
          value={draft.size}
          onChange={(size) => set({ size })}
        />
        <NumberField
          id="yaw"
          label="Rotation Y (degrees)"
          step={15}
          value={draft.yawDegrees}
          onChange={(yawDegrees) => set({ yawDegrees })}
        />
        {isStaticPanel(source) && <ActionButton do="convert-door" />}
        <SelectField
          id="door-hinge"
          label="Door hinge"
          options={optionsOf({ left: 'Left edge', right: 'Right edge' })}
          value={door.hinge}
          onChange={(hinge) => setDoor({ hinge })}
        />
        {source?.type === 'door' && <DoorSettings door={door} set={setDoor} />}
        {hasPlaceName(source) && (
          <TextField
            id="place-name"
            label="Place name"
            maxLength={64}
            value={draft.placeName}
            onChange={(placeName) => set({ placeName })}
          />
        )}
        <CodeField
          id="settings"
          label="Advanced object settings (JSON)"
          rows={7}
          value={draft.settings}
          onChange={(settings) => set({ settings })}
        />
        <button type="submit" class="main">
          Apply properties
        </button>
      </fieldset>
    </form>
  );
}

const DoorSettings = ({
  door,
  set,
}: {
  readonly door: DoorFields;
  set(fields: Partial<DoorFields>): void;
}) => (
  <div id="door-fields" class="stack">
    <Note>The yellow line shows the hinge. Leave room around the panel for it to swing.</Note>
    <ActionButton do="preview-door" />
    <NumberField
      id="door-hinge-depth"
      label="Hinge depth offset (meters)"
      min={-1}
      max={1}
      step={0.005}
      value={door.hingeDepth}
      onChange={(hingeDepth) => set({ hingeDepth })}
    />
    <SelectField
      id="door-locked"
      label="Locked"
      options={optionsOf({ false: 'Unlocked', true: 'Locked' })}
      value={`${door.locked}`}
      onChange={(locked) => set({ locked: locked === 'true' })}
    />
    <SelectField
      id="door-swing"
      label="Opening direction"
      options={optionsOf({ away: 'Away from user', fixed: 'Fixed direction' })}
      value={door.swing}
      onChange={(swing) => set({ swing })}
    />
    <NumberField
      id="door-angle"
      label="Open angle (degrees)"
      min={-170}
      max={170}
      value={door.openDegrees}
      onChange={(openDegrees) => set({ openDegrees })}
    />
    <NumberField
      id="door-duration"
      label="Opening time (seconds)"
      min={0.1}
      max={10}
      step={0.05}
      value={door.duration}
      onChange={(duration) => set({ duration })}
    />
  </div>
);
