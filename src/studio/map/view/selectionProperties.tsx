import { mapPresetAvailability } from '#game/sandbox/workflow/presets.ts';
import { bind } from '#studio/shared/forms/bind.ts';
import { NumberField } from '#studio/shared/forms/fields.tsx';
import { Note, Section } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { selectionLine } from '../editing/properties.ts';
import { members, selectedObject } from '../editing/selection.ts';
import { convertToDoor, toggleSolid } from '../editing/selectionEdits.ts';
import { hangingZoneNote } from '../editing/zoneFloor.ts';
import type { PanelProps } from '../mapWorkshop.ts';
import { turnKeys } from '../tools/hints.ts';
import { PropertiesForm } from './propertiesForm.tsx';

/** The selection's exact values, presets, rotation and scale. */
export function SelectionProperties({ workshop }: PanelProps) {
  const field = bind(workshop, workshop);
  const hanging = hangingZoneNote(workshop);
  return (
    <>
      <h2>Properties</h2>
      <p id="selection" class="selection-line">
        {selectionLine(workshop)}
      </p>
      {hanging && <Note error>{hanging}</Note>}
      <Presets workshop={workshop} />
      <PropertiesForm workshop={workshop} />
      <Section title="Rotate selection" open>
        <NumberField
          id="rotate-degrees"
          label="Degrees about its center (groups keep their layout)"
          step={15}
          {...field('rotateDegrees')}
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
          {...field('scaleFactor')}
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

function Presets({ workshop }: PanelProps) {
  const context = { count: members(workshop).length, testing: workshop.testing, busy: workshop.working };
  const object = selectedObject(workshop);
  return (
    <Section id="presets" title="Applicable presets">
      <Note>
        Spawn and Gravity share placement controls: wheel up/down raises/lowers the ghost, Alt + wheel adjusts
        1 cm, {turnKeys()} previews rotation. Click spawns or commits; right click / Escape resets height.
        Right click with a free cursor enters the world. These settings are optional advanced operations.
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
