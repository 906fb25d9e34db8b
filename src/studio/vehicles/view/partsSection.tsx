import { optionsOf } from '#client/ui/select.tsx';
import { sameData } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { ListField, SelectField, SliderField, VectorField } from '#studio/shared/forms/fields.tsx';
import { ButtonRow, Note, Section } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { tupleOf } from '#studio/shared/project/draftValues.ts';
import { setPivot } from '../editing/pivots.ts';
import { namesOf, partsOf } from '../editing/vehicleDraft.ts';
import { edits, type PanelProps, plainOptions, selects, vectorProps } from './controls.ts';

const AXES = new Map<string, Vector3Tuple>([
  ['x', [1, 0, 0]],
  ['y', [0, 1, 0]],
  ['z', [0, 0, 1]],
]);
const AXIS_OPTIONS = optionsOf<string>({
  x: 'X — side to side',
  y: 'Y — up and down',
  z: 'Z — front to back',
  custom: 'Custom direction (advanced JSON)',
});

/** Only these parts turn about the axis that their definition gives them. */
const hasOwnAxis = (kind: string | undefined, partId: string): boolean =>
  kind === 'car' || (kind === 'plane' && partId === 'propeller');

export function PartsSection({ workshop }: PanelProps) {
  const { page, preview, partId } = workshop;
  const parts = partsOf(workshop.draft);
  const part = parts.get(partId);
  const nodes = namesOf(part?.nodes);
  const axis = [...AXES].find(([, vector]) => sameData(vector, part?.axis ?? [0, 1, 0]))?.[0] ?? 'custom';
  const selectPart = selects(workshop, (id: string) => workshop.selectPart(id));
  const setAxis = edits(workshop, (_draft, chosen: string) => {
    const vector = AXES.get(chosen);
    if (part && vector) part.axis = [...vector];
  });
  const turn = (degrees: number) =>
    page.report(() => {
      workshop.partAngle = degrees;
      if (part) preview.turnPart(part, (degrees * Math.PI) / 180);
    });
  return (
    <Section title="2. Moving parts">
      <Note>
        Assign model objects to each moving part. Required parts must exist before testing or export. Select
        several objects when they form one assembly.
      </Note>
      <fieldset class="stack" disabled={!part}>
        <SelectField
          id="vehicle-part"
          label="Part to configure"
          options={[...parts.keys()].map((id) => ({
            value: id,
            label: id.replace(/([a-z])(?=[A-Z])/g, '$1 '),
          }))}
          value={partId}
          onChange={selectPart}
        />
        <ListField
          id="vehicle-part-nodes"
          label="Model objects"
          rows={5}
          options={plainOptions(preview.objects().keys())}
          value={workshop.unapplied.nodes ?? nodes}
          onChange={(chosen) =>
            page.report(() => {
              workshop.unapplied.nodes = sameData(chosen, nodes) ? undefined : chosen;
            })
          }
        />
        <ActionButton do="assign-part" />
        <VectorField
          {...vectorProps('vehicle-part-pivot')}
          label="Pivot position (metres)"
          value={tupleOf(part?.pivot)}
          onChange={edits(workshop, (draft, pivot) => setPivot(draft, partId, pivot))}
        />
        <ButtonRow>
          <ActionButton do="pick-pivot" />
          <ActionButton do="part-origin" />
        </ButtonRow>
        <SelectField
          id="vehicle-part-axis"
          label="Rotates around"
          stacked
          options={AXIS_OPTIONS}
          value={axis}
          onChange={setAxis}
        />
        {part && !hasOwnAxis(workshop.draft.kind, partId) && (
          <Note>The game moves this part in its own way: the axis only changes the preview below.</Note>
        )}
        <SliderField
          id="vehicle-part-angle"
          label="Preview rotation (degrees)"
          min={-180}
          max={180}
          step={1}
          value={workshop.partAngle}
          onChange={turn}
        />
      </fieldset>
      <Note id="vehicle-part-status">
        {part
          ? `${nodes.length} model objects assigned. Click Pick pivot, then the model, to move the point.`
          : 'This preset has no moving part selected.'}
      </Note>
    </Section>
  );
}
