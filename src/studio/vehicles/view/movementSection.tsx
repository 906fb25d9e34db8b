import { optionsOf } from '#client/ui/select.tsx';
import type { VehicleKind } from '#content/definitions/vehicles/vehicleSchema.ts';
import { VEHICLES } from '#content/stock/vehicles.ts';
import { textOf } from '#core/plainData.ts';
import { NumberField, SelectField, VectorField } from '#studio/shared/forms/fields.tsx';
import { ButtonRow, Note, Section } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { numberOf, tupleOf } from '#studio/shared/project/draftValues.ts';
import { boxesOf, wheelsOf } from '../editing/vehicleDraft.ts';
import { edits, indexOptions, numberProps, type PanelProps, selects, vectorProps } from './controls.ts';

const KIND_OPTIONS = optionsOf<VehicleKind>({
  car: 'Wheeled',
  tank: 'Tracked',
  heli: 'Helicopter',
  plane: 'Propeller plane',
  jet: 'Jet',
  boat: 'Boat',
});
const DEFAULT_SPEED = 30;
const KIND_NOTE = 'The preset selects the movement type. Its physical points and controller must agree.';

const AIRCRAFT_NOTE =
  'The preset controller ignores acceleration and turning response: use physics.aero and yawRate under Advanced configuration.';
/** By kind: the fields that have no effect, and the settings that do. */
const IGNORED = new Map([
  [
    'car',
    'The preset controller ignores turning response: use physics.steeringAngle under Advanced configuration.',
  ],
  [
    'heli',
    'The preset controller ignores acceleration and turning response: use physics.rotor under Advanced configuration.',
  ],
  ['plane', AIRCRAFT_NOTE],
  ['jet', AIRCRAFT_NOTE],
]);

/** Tanks, helicopters and jets without a limit of their own have their stock row's. */
const stockSpeed = (kind: string | undefined): number =>
  Object.values(VEHICLES).find((row) => row.kind === kind)?.maxSpeed ?? DEFAULT_SPEED;

function IgnoredFields({ workshop }: PanelProps) {
  const note = IGNORED.get(textOf(workshop.draft.kind));
  return note === undefined ? null : <Note>{note}</Note>;
}

export const MovementSection = ({ workshop }: PanelProps) => (
  <Section title="3. Movement and physics">
    <SelectField
      id="vehicle-kind"
      label="Movement type"
      options={KIND_OPTIONS}
      value={textOf(workshop.draft.kind)}
      onChange={() => {}}
      title={KIND_NOTE}
      disabled
    />
    <Note>{KIND_NOTE}</Note>
    <NumberField
      id="vehicle-mass"
      label="Mass (kg)"
      min={1}
      step={50}
      {...numberProps(workshop, 'mass', 1000)}
    />
    <NumberField
      id="vehicle-speed"
      label="Forward speed limit (m/s)"
      min={1}
      step={1}
      {...numberProps(workshop, 'maxSpeed', stockSpeed(workshop.draft.kind))}
    />
    <NumberField
      id="vehicle-acceleration"
      label="Acceleration"
      min={0.1}
      step={0.1}
      {...numberProps(workshop, 'accel', 5)}
    />
    <NumberField
      id="vehicle-turn"
      label="Turning response"
      min={0.01}
      step={0.05}
      {...numberProps(workshop, 'turnRate', 1)}
    />
    <IgnoredFields workshop={workshop} />
    <div id="vehicle-wheel-fields" class="stack">
      {wheelsOf(workshop.draft).map((wheel, index) => (
        <NumberField
          key={index}
          label={`${textOf(wheel.visualPart) || `Wheel ${index + 1}`} · radius (m)`}
          min={0.03}
          step={0.05}
          value={numberOf(wheel.radius, 0)}
          onChange={edits(workshop, (_draft, radius) => Object.assign(wheel, { radius }))}
        />
      ))}
    </div>
    <CollisionGroup workshop={workshop} />
    <Note>
      Detailed suspension, flight and buoyancy settings remain available under Advanced configuration below.
    </Note>
  </Section>
);

function CollisionGroup({ workshop }: PanelProps) {
  const boxes = boxesOf(workshop.draft);
  const box = boxes[workshop.collisionIndex];
  return (
    <Section title="Collision shape">
      <Note>These boxes give the vehicle a solid body. Moving-part pivots also place physical wheels.</Note>
      <fieldset class="stack" disabled={!box}>
        <SelectField
          id="vehicle-collision"
          label="Box"
          options={indexOptions(boxes.map((_box, index) => `Box ${index + 1}`))}
          value={String(workshop.collisionIndex)}
          onChange={selects(workshop, (index) => Object.assign(workshop, { collisionIndex: Number(index) }))}
        />
        <VectorField
          {...vectorProps('vehicle-collision-position')}
          label="Box centre X / Y / Z"
          value={tupleOf([box?.x, box?.y, box?.z], [0, 1, 0])}
          onChange={edits(workshop, (_draft, [x, y, z]) => box && Object.assign(box, { x, y, z }))}
        />
        <VectorField
          {...vectorProps('vehicle-collision-size')}
          label="Width / height / length"
          value={tupleOf([box?.w, box?.h, box?.l], [1, 1, 1])}
          onChange={edits(workshop, (_draft, [w, h, l]) => box && Object.assign(box, { w, h, l }))}
        />
      </fieldset>
      <ButtonRow>
        <ActionButton do="add-collision" />
        <ActionButton do="remove-collision" />
      </ButtonRow>
    </Section>
  );
}
