import { optionsOf } from '#client/ui/select.tsx';
import type { JointType } from '#content/documents/assembly.ts';
import { bind } from '#studio/shared/forms/bind.ts';
import {
  CheckField,
  NumberField,
  SelectField,
  TextField,
  VectorField,
} from '#studio/shared/forms/fields.tsx';
import { ButtonRow, Note } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import type { ObjectWorkshop } from '../objectWorkshop.ts';
import { partTemplates } from '../testRoom/roomEdits.ts';
import type { Workbench } from '../testRoom/workbench.ts';

interface WorkbenchProps {
  readonly workshop: ObjectWorkshop;
  readonly workbench: Workbench;
}

const INPUTS = optionsOf({
  power: 'Power on / off',
  activate: 'Activate pulse',
  deactivate: 'Deactivate pulse',
  toggle: 'Toggle',
});
const JOINTS = optionsOf<JointType>({ weld: 'Weld (rigid)', hinge: 'Hinge (vertical axis)', rope: 'Rope' });

export function WorkbenchPanel({ workshop, workbench }: WorkbenchProps) {
  const { objects } = workbench.game;
  const field = bind(workshop.page, workbench.fields);
  const templates = partTemplates(workbench, workshop.project).map(({ id, label }) => ({ value: id, label }));
  const states = objects.all().map((handle) => objects.inspect(handle));
  const parts = states.map(({ id, definition }) => ({
    value: String(id),
    label: `${definition.label} #${id}`,
  }));
  // A part that was destroyed stays chosen until another is, so the list must not show one in its place.
  const partsAnd = (chosen: string) =>
    parts.some(({ value }) => value === chosen)
      ? parts
      : [{ value: chosen, label: 'Choose a part…' }, ...parts];
  const isDoor = states.some(({ id, door }) => door !== undefined && String(id) === workbench.fields.part);
  function selectPart(id: string): void {
    workbench.fields.part = id;
    void workshop.page.report(() => workbench.refresh());
  }
  return (
    <>
      <h2>Assembly workbench</h2>
      <Note>
        Build in the test room using engine objects. Save the room as an assembly to include it in your addon.
        Physics keeps running only while walking/flying.
      </Note>
      <SelectField id="room-template" label="Spawn another part" options={templates} {...field('template')} />
      <ActionButton do="room-add" />
      <SelectField
        id="room-part"
        label="Selected part"
        options={partsAnd(workbench.fields.part)}
        value={workbench.fields.part}
        onChange={selectPart}
      />
      <VectorField
        idPrefix="room-"
        label="Position X / Y / Z (meters)"
        name="Position"
        step={0.1}
        {...field('position')}
      />
      <VectorField
        idPrefix="room-r"
        label="Rotation X / Y / Z (degrees)"
        name="Rotation"
        {...field('rotation')}
      />
      <CheckField
        id="room-frozen"
        label="Freeze in place"
        disabled={isDoor}
        title={isDoor ? 'A door is always fixed in place' : undefined}
        {...field('frozen')}
      />
      <ButtonRow columns>
        <ActionButton do="room-transform" />
        <ActionButton do="room-remove" />
        <ActionButton do="room-undo" />
        <ActionButton do="room-redo" />
      </ButtonRow>
      <h2>Connect parts</h2>
      <SelectField id="room-from" label="From" options={partsAnd(workbench.fields.from)} {...field('from')} />
      <SelectField id="room-to" label="To" options={partsAnd(workbench.fields.to)} {...field('to')} />
      <SelectField id="room-signal-input" label="Send input" options={INPUTS} {...field('input')} />
      <ActionButton do="room-wire" />
      <SelectField
        id="room-joint-type"
        label="Physical connection"
        options={JOINTS}
        {...field('jointType')}
      />
      <NumberField
        id="room-rope-length"
        label="Rope length (meters)"
        min={0.01}
        max={1000}
        step={0.1}
        {...field('ropeLength')}
      />
      <ActionButton do="room-joint" />
      <Connections workshop={workshop} workbench={workbench} />
      <TextField id="assembly-id" label="Assembly ID" {...field('assemblyId')} />
      <TextField id="assembly-label" label="Assembly name" {...field('assemblyLabel')} />
      <ActionButton do="room-capture" />
    </>
  );
}

function Connections({ workshop, workbench }: WorkbenchProps) {
  const { objects } = workbench.game;
  const rows = [
    ...objects
      .connections()
      .map((wire) => ({ ...wire, name: `wire #${wire.id}`, remove: objects.disconnect })),
    ...objects
      .joints()
      .map((joint) => ({ ...joint, name: `joint #${joint.id}`, remove: objects.removeJoint })),
  ];
  return (
    <div id="room-connections" class="stack">
      {rows.map((row) => (
        <div key={row.name} class="connection-row">
          <span>{row.name} </span>
          <span class="note">{'to' in row && `#${row.from.id} → #${row.to.id} `}</span>
          <button
            type="button"
            onClick={() =>
              workshop.page.safely(() => {
                workbench.editRoom(() => row.remove(row.id));
                workshop.page.forgetFailure();
              })
            }
          >
            Remove
          </button>
        </div>
      ))}
    </div>
  );
}
