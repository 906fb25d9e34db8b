import { optionsOf } from '#client/ui/select.tsx';
import { DOOR_SWINGS } from '#content/definitions/objects/doors.ts';
import type { ObjectComponents, ObjectPhysics } from '#content/definitions/objects/objectDefinition.ts';
import { NOT_EDITING } from '#content/projects/objects/objectWorkflow.ts';
import { textOf } from '#core/plainData.ts';
import { ExportedId, Note } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { SidePanel } from '#studio/shared/page/frame.tsx';
import { moveKeys } from '#studio/shared/page/moveKeys.ts';
import type { ObjectTestRoom } from '../testRoom/objectTestRoom.ts';
import { CapabilityPanels } from './capabilityPanels.tsx';
import {
  CheckRow,
  ColorRow,
  FormContext,
  NumberRow,
  type PanelProps,
  SelectRow,
  TextRow,
  VectorRow,
} from './controls.tsx';
import { WorkbenchPanel } from './workbenchPanel.tsx';

const PHYSICS_MODES = optionsOf<ObjectPhysics['mode']>({
  fixed: 'Fixed in place',
  dynamic: 'Movable with physics',
  none: 'No physical collision',
});
const HINGES = optionsOf({ left: 'Left edge', right: 'Right edge' });
const LIGHT_TYPES = optionsOf<NonNullable<ObjectComponents['light']>['type']>({
  point: 'All directions',
  spot: 'Spotlight, pointing down',
});

export function PropertiesPanel({ workshop, testRoom }: PanelProps & { readonly testRoom: ObjectTestRoom }) {
  const { testing, form, fieldsDirty } = workshop;
  return (
    // The key returns the column to its top when the workbench comes and goes.
    <SidePanel
      key={testing}
      side="right"
      label="Object properties"
      class="object-properties"
      subject={workshop.selected}
    >
      <section id="assembly-workbench" class="stack" hidden={!testRoom.workbench}>
        {testRoom.workbench && <WorkbenchPanel workshop={workshop} workbench={testRoom.workbench} />}
      </section>
      <FormContext.Provider value={{ workshop }}>
        <fieldset class="stack" disabled={testing} title={testing ? NOT_EDITING : undefined}>
          <h2>2 · Appearance and physics</h2>
          <TextRow id="object-id" label="Object ID" />
          <ExportedId pack={workshop.project.id} id={workshop.current.id} />
          <TextRow id="object-label" label="Display name" />
          <VectorRow prefix="size-" label="Width / height / depth (meters)" min={0.02} max={32} step={0.05} />
          <ColorRow id="object-color" label="Color" />
          <SelectRow id="physics-mode" label="Physics" options={PHYSICS_MODES} />
          <NumberRow id="object-mass" label="Mass (kg)" min={0.01} max={10_000} step={0.1} />
          <h2>3 · Model</h2>
          <ModelFields workshop={workshop} />
          <h2>4 · Behaviors</h2>
          <CheckRow id="has-door" label="Interactive hinged door" />
          <DoorFields shown={form['has-door']} />
          <OtherBehaviors />
          <CapabilityPanels workshop={workshop} />
        </fieldset>
      </FormContext.Provider>
      <div class={testing ? 'stack' : 'stack apply-bar'}>
        <ActionButton do="apply" class={fieldsDirty ? 'main' : ''} />
      </div>
      <Note>
        In the test room, click the room to walk around ({moveKeys()}, mouse to look, F to use). Lights and
        doors get a test switch; switches and triggers get a test lamp. N cycles Walk / Fly / Noclip (Space
        up, C down while flying). Physics runs in Walk mode. Esc releases the mouse; Esc again returns to
        editing.
      </Note>
    </SidePanel>
  );
}

function ModelFields({ workshop }: PanelProps) {
  const { model, definition } = workshop.current;
  const asset = textOf(definition.asset);
  const other = asset
    ? `${asset} — resize using Width / Height / Depth above.`
    : 'Simple box (no model imported)';
  return (
    <>
      <Note id="object-model-name">{model ? textOf(model.name) || 'Imported GLB' : other}</Note>
      <div class="stack" hidden={asset !== ''}>
        <NumberRow id="model-scale" label="Model scale" min={0.000001} max={1000} step={0.01} />
        <VectorRow prefix="model-r" label="Model rotation X / Y / Z (degrees)" />
        <VectorRow prefix="model-" label="Model offset X / Y / Z (meters)" step={0.01} />
        <ActionButton do="fit-collision" />
      </div>
      <Note>
        The green outline is the physical collision box. Model materials keep their imported colors.
      </Note>
    </>
  );
}

const DoorFields = ({ shown }: { readonly shown: boolean }) => (
  <section id="object-door-settings" class="stack" hidden={!shown}>
    <Note>
      Use a door leaf model, with its width along X and thickness along Z. The yellow line marks the hinge. A
      frame included in the same model will also move.
    </Note>
    <SelectRow id="object-door-hinge" label="Hinge edge" options={HINGES} />
    <NumberRow id="object-door-depth" label="Hinge depth offset (meters)" min={-1} max={1} step={0.01} />
    <NumberRow id="object-door-angle" label="Opening angle (degrees)" min={-170} max={170} />
    <NumberRow id="object-door-duration" label="Opening time (seconds)" min={0.1} max={10} step={0.05} />
    <SelectRow id="object-door-swing" label="Opening direction" options={optionsOf(DOOR_SWINGS)} />
    <CheckRow id="object-door-locked" label="Starts locked" />
    <Note>
      Door behavior controls collision; physics must be Fixed. Damage, signals and rules can be combined with
      door behavior.
    </Note>
  </section>
);

const OtherBehaviors = () => (
  <section id="object-other-behaviors" class="stack">
    <CheckRow id="has-switch" label="Player can toggle this object" />
    <TextRow id="switch-label" label="Interaction label" />
    <CheckRow id="has-light" label="Emits light" />
    <SelectRow stacked id="light-type" label="Light type" options={LIGHT_TYPES} />
    <ColorRow id="light-color" label="Light color" />
    <NumberRow id="light-intensity" label="Light strength" min={0} max={10} step={0.1} />
    <NumberRow id="light-range" label="Light range (meters)" min={1} max={100} />
    <CheckRow id="starts-on" label="Starts switched on" />
    <CheckRow id="has-health" label="Can be damaged and destroyed" />
    <NumberRow id="object-health" label="Health" min={1} max={100_000} />
    <CheckRow id="has-trigger" label="Detects nearby living characters" />
    <NumberRow id="trigger-radius" label="Detection radius (meters)" min={0.1} max={50} step={0.1} />
  </section>
);
