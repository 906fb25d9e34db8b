import { DEFAULT_EYE_RELIEF } from '#content/definitions/weapons/weaponDefinition.ts';
import { bind } from '#studio/shared/forms/bind.ts';
import { NumberField, VectorField } from '#studio/shared/forms/fields.tsx';
import { ButtonRow, Note, Section } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { numberOf, tupleOf } from '#studio/shared/project/draftValues.ts';
import { setAimFov } from '../editing/settings.ts';
import { aimedPosition, NO_SIGHT, setEyeRelief } from '../editing/sight.ts';
import { HIP_FOV } from '../preview/previewCamera.ts';
import { Actions, edits, type PanelProps, shortNumberOf } from './controls.tsx';
import { profileSetter } from './pointsStep.tsx';

const FROM_SIGHT =
  'Aiming position is calculated from the sight point. Remove the sight point to type it by hand.';

function HeldPositions({ workshop }: PanelProps) {
  const { profile } = workshop;
  return (
    <Section title="Advanced held positions">
      <VectorField
        idPrefix="hip-"
        label="Normal hold position X / Y / Z"
        name="Normal hold position"
        step={0.01}
        value={tupleOf(profile.hip)}
        onChange={profileSetter(workshop, 'hip')}
      />
      <VectorField
        idPrefix="ads-"
        label="Aiming position X / Y / Z"
        name="Aiming position"
        step={0.01}
        disabled={Boolean(profile.sight)}
        title={profile.sight ? FROM_SIGHT : undefined}
        value={tupleOf(aimedPosition(profile))}
        onChange={profileSetter(workshop, 'ads')}
      />
    </Section>
  );
}

export function AimStep({ workshop }: PanelProps) {
  const { sight } = workshop.profile;
  return (
    <Section title="4. Hold and aiming alignment">
      <Note>
        Aim alignment locks the player camera. Drag the background to move the held gun, not the camera. With
        a sight point, edits move that sight; the engine keeps it centered while aiming.
      </Note>
      <ButtonRow columns>
        <ActionButton do="preview-hip">Normal hold</ActionButton>
        <ActionButton do="preview-ads">Aim alignment</ActionButton>
      </ButtonRow>
      <NumberField
        id="align-step"
        label="Adjustment step (metres)"
        min={0.001}
        max={0.1}
        step={0.001}
        {...bind(workshop.page, workshop)('alignStep')}
      />
      <Actions names={['align-left', 'align-right', 'align-up', 'align-down', 'align-near', 'align-far']} />
      <HeldPositions workshop={workshop} />
      <Note id="ads-source">
        {sight ? FROM_SIGHT : 'No sight point: the aiming position above is used as typed.'}
      </Note>

      <h3>Aim down sights</h3>
      <NumberField
        id="aim-fov"
        label="Aim zoom: field of view when aiming (degrees, 8-100; 72 = no zoom)"
        min={8}
        max={100}
        step={1}
        value={numberOf(workshop.current.definition.aimFov ?? HIP_FOV)}
        onChange={edits(workshop, setAimFov)}
      />
      <Note>
        Add a sight point, choose it in "What are you placing?" (step 3), then click the model’s rear sight or
        optic. While aiming, the engine puts that point in the centre of the screen and squares the barrel to
        the view, in the preview and in the game.
      </Note>
      <Actions names={['add-sight', 'remove-sight']} />
      <ActionButton do="sight-from-mount" />
      <NumberField
        id="eye-relief"
        label="Sight distance from the eye (meters)"
        min={0.02}
        max={2}
        step={0.01}
        disabled={!sight}
        title={sight ? undefined : NO_SIGHT}
        value={shortNumberOf(sight?.eyeRelief ?? DEFAULT_EYE_RELIEF)}
        onChange={edits(workshop, setEyeRelief)}
      />
      <ActionButton do="preview-ads">Preview aiming down sights</ActionButton>
      <Note>
        Preset hands/reload motion are available now. Imported skeletal clips and moving-part animation
        authoring are future work.
      </Note>
    </Section>
  );
}
