import { optionsOf, Select } from '#client/ui/select.tsx';
import type { WeaponProfile } from '#content/projects/weapons/weaponProject.ts';
import { bind } from '#studio/shared/forms/bind.ts';
import { AnglesField, NumberField, SelectField, VectorField } from '#studio/shared/forms/fields.tsx';
import { Note, Section } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { numberOf, tupleOf } from '#studio/shared/project/draftValues.ts';
import { editPoint, MOUNT_NAMES, pointsOf, selectedPoint, selectPoint } from '../editing/points.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { Actions, edits, type PanelProps, QuarterTurns } from './controls.tsx';

const PATTERNS: Readonly<Record<NonNullable<WeaponProfile['pattern']>, string>> = {
  simultaneous: 'Fire all barrels together',
  alternating: 'Fire one barrel at a time',
};

/** The change handler of a field that sets one member of the weapon profile. */
export const profileSetter = <Key extends keyof WeaponProfile>(workshop: WeaponWorkshop, key: Key) =>
  edits(workshop, (_, value: WeaponProfile[Key]) =>
    workshop.changeProfile((profile) => {
      profile[key] = value;
    }),
  );

function PointCoordinates({ workshop }: PanelProps) {
  const { kind, record } = selectedPoint(workshop);
  return (
    <Section title="Advanced point coordinates">
      <VectorField
        idPrefix="point-"
        label="Position X / Y / Z"
        name="Point position"
        step={0.001}
        value={tupleOf(record.position)}
        onChange={edits(workshop, (_, position) => editPoint(workshop, { position }))}
      />
      <AnglesField
        id="point-rotation-label"
        hidden={kind === 'muzzle' || kind === 'sight'}
        idPrefix="point-r"
        name="Point rotation"
        radians={tupleOf(record.rotation)}
        onChange={edits(workshop, (_, rotation) => editPoint(workshop, { rotation }))}
      />
      <VectorField
        id="point-direction-label"
        hidden={kind !== 'muzzle'}
        idPrefix="direction-"
        label="Firing direction X / Y / Z"
        name="Firing direction"
        step={0.01}
        value={tupleOf(record.direction, [0, 0, -1])}
        onChange={edits(workshop, (_, direction) => editPoint(workshop, { direction }))}
      />
      <QuarterTurns workshop={workshop} target="point" />
    </Section>
  );
}

export const PointsStep = ({ workshop }: PanelProps) => (
  <Section title="3. Hands, barrel and attachments">
    <Note>
      Choose what to place. Click the gun to set its position, then drag a colored arrow to fine-tune it. X =
      red · Y = green · Z = blue.
    </Note>
    <SelectField
      id="point"
      label="What are you placing?"
      stacked
      options={pointsOf(workshop.profile).map(({ key, label }) => ({ value: key, label }))}
      value={selectedPoint(workshop).key}
      onChange={edits(workshop, selectPoint)}
    />
    <Actions names={['add-muzzle', 'remove-point']} />
    <ActionButton do="secondary" />
    <Select
      id="socket"
      aria-label="Attachment mount"
      options={optionsOf(MOUNT_NAMES)}
      {...bind(workshop.page, workshop)('socket')}
    />
    <ActionButton do="add-socket" />
    <PointCoordinates workshop={workshop} />
    <SelectField
      id="pattern"
      label="When the trigger is pulled"
      stacked
      options={optionsOf(PATTERNS)}
      value={workshop.profile.pattern ?? 'simultaneous'}
      onChange={profileSetter(workshop, 'pattern')}
    />
    <NumberField
      id="ammo-per-emitter"
      label="Ammo per barrel"
      min={1}
      max={16}
      value={numberOf(workshop.profile.ammoPerEmitter ?? 1)}
      onChange={profileSetter(workshop, 'ammoPerEmitter')}
    />
  </Section>
);
