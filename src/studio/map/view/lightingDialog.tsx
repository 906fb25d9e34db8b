/*
 * Lets the user edit a map's lighting in a draft and saves it as one edit of the atmosphere. The
 * fields work on the draft alone; applying merges it over the map's current lighting, submits the
 * edit and, if that succeeds, closes the dialog. The draft is also registered with the workshop's
 * drafts, so the same apply step serves both the button and a save.
 */
import { useState } from 'preact/hooks';
import { Dialog } from '#client/ui/dialog.tsx';
import { Field } from '#client/ui/field.tsx';
import { atmosphereLighting, type LightingSettings } from '#content/stock/lighting.ts';
import { cssColor, parseCssColor } from '#core/cssColor.ts';
import { sameData } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { bind } from '#studio/shared/forms/bind.ts';
import { NumberField } from '#studio/shared/forms/fields.tsx';
import { Note } from '#studio/shared/forms/panels.tsx';
import { useDraft } from '#studio/shared/page/useDraft.ts';
import { edit } from '../editing/change.ts';
import type { MapWorkshop, PanelProps } from '../mapWorkshop.ts';
import { closeDialog } from '../tools/cursor.ts';

export const mapLighting = ({ document }: MapWorkshop): LightingSettings =>
  atmosphereLighting(document.data.atmosphere);

/** Replaces the atmosphere, legacy keys included, by one complete lighting record. On failure the dialog stays open. */
export async function applyLighting(
  workshop: MapWorkshop,
  changes: Partial<LightingSettings>,
): Promise<void> {
  // The merge starts from the full current record, so the result is complete even for partial
  // changes.
  const merged = { ...mapLighting(workshop), ...changes };
  // The spread above copies only the top level. The direction gets its own array, so that the
  // submitted settings do not share one with the draft or the map.
  const lighting = { ...merged, sunDirection: [...merged.sunDirection] };
  // If the edit is rejected, the lines below are skipped and the error goes to the caller.
  await edit(workshop, { action: 'atmosphere', settings: { lighting } });
  if (workshop.dialog === 'lighting') closeDialog(workshop);
  workshop.note('Map lighting saved in this project. Undo restores the previous lighting.');
}

interface ColorFieldProps {
  readonly label: string;
  /** 0xRRGGBB. */
  readonly value: number;
  readonly onChange: (value: number) => void;
}

/**
 * The browser's color input works with text, so the number is turned into a CSS color on the way
 * in and parsed on the way out. The input event also fires while the user is still picking, not
 * just at the end.
 */
const ColorField = ({ label, value, onChange }: ColorFieldProps) => (
  <Field label={label}>
    <input
      type="color"
      value={cssColor(value)}
      onInput={(event) => onChange(parseCssColor(event.currentTarget.value))}
    />
  </Field>
);

/** Edits a copy of the map's lighting, which reaches the map with "Apply lighting" or when it is saved. */
export function LightingDialog({ workshop }: PanelProps) {
  // Copied once per mount, so redraws keep what the user has typed. There is no setter because the
  // draft stays the same object throughout. The copy is shallow: a field for the sun direction
  // would need to replace the array, not write into it.
  const [draft] = useState(() => ({ ...mapLighting(workshop) }));
  const [problem, setProblem] = useState('');
  const field = bind(workshop, draft);
  const close = () => closeDialog(workshop);
  // The failure is shown in the dialog and then thrown again, so that a save which applies this
  // draft learns that it failed. The button swallows the rejection, as the message is already on
  // screen.
  async function apply(): Promise<void> {
    try {
      await applyLighting(workshop, draft);
    } catch (failure) {
      setProblem(reasonOf(failure));
      throw failure;
    }
  }
  useDraft(workshop.drafts, {
    label: 'the map lighting',
    // Compares contents with the map's present lighting, not with the values at opening. Setting a
    // field back to its old value therefore counts as unedited, and so does a draft that has just
    // been applied.
    isEdited: () => !sameData(draft, mapLighting(workshop)),
    apply,
  });
  return (
    <Dialog
      id="map-lighting"
      title="Map lighting"
      onClose={close}
      actions={
        <>
          <button type="button" onClick={close}>
            Cancel
          </button>
          <button
            type="button"
            class="main"
            disabled={workshop.working}
            onClick={() => apply().catch(() => {})}
          >
            Apply lighting
          </button>
        </>
      }
    >
      <div class="stack">
        <Note>
          Saved with this map. Sky fill lights shaded surfaces; use a lower value for stronger contrast.
        </Note>
        <NumberField label="Exposure" min={0.1} max={3} step={0.05} {...field('exposure')} />
        <NumberField label="Sun strength" min={0} max={5} step={0.05} {...field('sun')} />
        <NumberField label="Sky fill" min={0} max={2} step={0.05} {...field('sky')} />
        <ColorField label="Sky color" {...field('background')} />
        <ColorField label="Fog color" {...field('fog')} />
        <NumberField label="Fog starts (meters)" min={0} max={10000} {...field('fogNear')} />
        <NumberField label="Fog ends (meters)" min={1} max={20000} {...field('fogFar')} />
        <Note live error>
          {problem}
        </Note>
      </div>
    </Dialog>
  );
}
