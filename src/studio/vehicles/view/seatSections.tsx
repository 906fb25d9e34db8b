import { VEHICLE_WEAPONS } from '#content/stock/vehicleWeapons.ts';
import { sameData, textOf } from '#core/plainData.ts';
import { ListField, NumberField, SelectField, TextField, VectorField } from '#studio/shared/forms/fields.tsx';
import { ButtonRow, Note, Section } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { numberOf, tupleOf } from '#studio/shared/project/draftValues.ts';
import { DEFAULT_SEAT_POSITION, setSeatPosition } from '../editing/rigEdits.ts';
import { anchorsOf, mountsOf, namesOf, partsOf, seatsOf, weaponsOf } from '../editing/vehicleDraft.ts';
import {
  edits,
  indexOptions,
  numberProps,
  type PanelProps,
  plainOptions,
  selects,
  vectorProps,
} from './controls.ts';

export function SeatsSection({ workshop }: PanelProps) {
  const { draft, seatIndex } = workshop;
  const seats = seatsOf(draft);
  const seat = seats[seatIndex];
  const role = textOf(seat?.role) || (seat?.helm ? 'driver' : 'passenger');
  const selectSeat = selects(workshop, (index: string) => workshop.selectSeat(Number(index)));
  return (
    <Section title="4. Seats and access">
      <fieldset class="stack" disabled={!seat}>
        <SelectField
          id="vehicle-seat"
          label="Seat"
          options={indexOptions(
            seats.map(({ name, helm }, index) => textOf(name) || (helm ? 'Helm' : `Seat ${index + 1}`)),
          )}
          value={String(seatIndex)}
          onChange={selectSeat}
        />
        <TextField
          id="vehicle-seat-name"
          label="Seat name"
          value={textOf(seat?.name)}
          onChange={edits(workshop, (_draft, name) => seat && Object.assign(seat, { name }))}
        />
        <SelectField
          id="vehicle-seat-role"
          label="Seat role"
          options={plainOptions(new Set([role, 'driver', 'passenger', 'gunner', 'pilot']))}
          value={role}
          onChange={edits(workshop, (_draft, chosen) => seat && Object.assign(seat, { role: chosen }))}
        />
        <VectorField
          {...vectorProps('vehicle-seat-position')}
          label="Seat eye / anchor position"
          value={tupleOf(
            draft.kind === 'boat' ? seat?.pos : anchorsOf(draft).get(`seat${seatIndex}`)?.position,
            DEFAULT_SEAT_POSITION,
          )}
          onChange={edits(workshop, (edited, position) => setSeatPosition(edited, seatIndex, position))}
        />
      </fieldset>
      <ActionButton do="pick-seat" />
      <ButtonRow>
        <ActionButton do="add-seat" />
        <ActionButton do="remove-seat" />
      </ButtonRow>
      <Note>
        Seats use the same character entry and control systems as gameplay. For boats, the helm steers and
        deck areas remain walkable.
      </Note>
    </Section>
  );
}

export function EquipmentSection({ workshop }: PanelProps) {
  const { draft, page } = workshop;
  const isBoat = draft.kind === 'boat';
  const seatWeapons = namesOf(seatsOf(draft)[workshop.seatIndex]?.weapons);
  const weapons = new Map([...Object.entries<{ name?: string }>(VEHICLE_WEAPONS), ...weaponsOf(draft)]);
  return (
    <Section title="5. Equipment and damage">
      <NumberField
        id="vehicle-health"
        label="Health"
        min={1}
        step={50}
        value={numberOf(isBoat ? draft.hp : draft.health, 0)}
        onChange={edits(workshop, (edited, health) =>
          Object.assign(edited, { health }, isBoat && { hp: health }),
        )}
      />
      <NumberField
        id="vehicle-bullet"
        label="Bullet damage multiplier"
        min={0}
        max={10}
        step={0.05}
        {...numberProps(workshop, 'bulletMult', 1)}
      />
      <ListField
        id="vehicle-seat-weapons"
        label="Selected seat’s weapons"
        rows={4}
        options={[...weapons].map(([id, { name }]) => ({ value: id, label: textOf(name) || id }))}
        value={workshop.unapplied.weapons ?? seatWeapons}
        onChange={(chosen) =>
          page.report(() => {
            workshop.unapplied.weapons = sameData(chosen, seatWeapons) ? undefined : chosen;
          })
        }
      />
      <ActionButton do="assign-weapons" />
      {isBoat && <Note>Boats ignore the bullet damage multiplier and have no seat weapons.</Note>}
      <MountGroup workshop={workshop} />
      <Note>Vehicle ownership and team restrictions belong to game/server rules.</Note>
    </Section>
  );
}

function MountGroup({ workshop }: PanelProps) {
  const mounts = mountsOf(workshop.draft);
  const mount = mounts.get(workshop.mountId);
  return (
    <Section title="Weapon firing points">
      <fieldset class="stack" disabled={!mount}>
        <SelectField
          id="vehicle-mount"
          label="Firing point"
          options={plainOptions(mounts.keys())}
          value={workshop.mountId}
          onChange={selects(workshop, (mountId) => Object.assign(workshop, { mountId }))}
        />
        <SelectField
          id="vehicle-mount-part"
          label="Attached to"
          options={[
            { value: 'root', label: 'Vehicle body' },
            ...plainOptions(partsOf(workshop.draft).keys()),
          ]}
          value={textOf(mount?.part) || 'root'}
          onChange={edits(workshop, (_draft, part) => mount && Object.assign(mount, { part }))}
        />
        <VectorField
          {...vectorProps('vehicle-mount-position')}
          label="Position relative to attached part"
          value={tupleOf(mount?.position)}
          onChange={edits(workshop, (_draft, position) => mount && Object.assign(mount, { position }))}
        />
      </fieldset>
      <ActionButton do="pick-mount" />
      <Note>
        Shots leave this point along the attached part’s forward direction. Existing preset mounts can be
        repositioned here; custom weapons use Advanced configuration.
      </Note>
    </Section>
  );
}
