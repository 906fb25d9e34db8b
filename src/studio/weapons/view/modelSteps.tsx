// Steps 1 and 2: the model's size, and its fit to the hands.
import { weaponHandFitStatus } from '#content/projects/weapons/handFit.ts';
import { modelPlacement } from '#content/projects/weapons/weaponProject.ts';
import { AnglesField, NumberField } from '#studio/shared/forms/fields.tsx';
import { Note, Section } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { tupleOf } from '#studio/shared/project/draftValues.ts';
import { placeModel } from '../editing/placeModel.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { Actions, edits, type PanelProps, QuarterTurns, shortNumberOf } from './controls.tsx';

export const SizeStep = ({ workshop }: PanelProps) => (
  <Section title="1. Size and scale">
    <NumberField
      id="model-scale"
      label="Weapon scale"
      min={0.00001}
      max={1000}
      step={0.01}
      value={shortNumberOf(modelPlacement(workshop.current.model).scale)}
      onChange={edits(workshop, (_, scale) => placeModel(workshop, { scale }))}
    />
    <Note>
      1 = original size · 0.5 = half size · 2 = double size. Changes the model’s size in every direction; the
      hands stay fixed.
    </Note>
    <ActionButton do="normalize" />
  </Section>
);

function orientationStatus({ pick, current: { orientation } }: WeaponWorkshop): string {
  if (pick) return `Click the ${pick} of the model in the preview.`;
  if (!orientation) return 'No direction points selected';
  const state = (mark: unknown): string => (mark ? 'marked' : 'not marked');
  return `front: ${state(orientation.front)} | back: ${state(orientation.rear)}`;
}

export const FitStep = ({ workshop }: PanelProps) => (
  <Section title="2. Fit the weapon to the hands">
    <Note>
      Mark the front and back of your uploaded weapon. Align moves, turns and sizes the model into the
      preset’s existing hand pose. The hands stay in place.
    </Note>
    <Actions names={['mark-front', 'mark-rear']} />
    <Note id="orientation-status" live>
      {orientationStatus(workshop)}
    </Note>
    <Note id="hand-fit-status" live>
      {weaponHandFitStatus(workshop.current).reason}
    </Note>
    <Actions names={['align-model', 'clear-direction']} />
    <Actions names={['roll-left', 'roll-right']} />
    <Section title="Advanced model rotation">
      <AnglesField
        idPrefix="model-r"
        name="Model rotation"
        radians={tupleOf(workshop.current.model.rotation)}
        onChange={edits(workshop, (_, rotation) => placeModel(workshop, { rotation }))}
      />
      <QuarterTurns workshop={workshop} target="model" />
    </Section>
  </Section>
);
