import { textOf } from '#core/plainData.ts';
import { AnglesField, CodeField, NumberField, TextField, VectorField } from '#studio/shared/forms/fields.tsx';
import { ButtonRow, ExportedId, Note, Section } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { SidePanel } from '#studio/shared/page/frame.tsx';
import { numberOf, tupleOf } from '#studio/shared/project/draftValues.ts';
import { controllerWarning } from '../editing/controllerWarning.ts';
import { DEFAULT_SEAT_CAMERA } from '../editing/rigEdits.ts';
import { seatsOf, type VehicleDraft } from '../editing/vehicleDraft.ts';
import { edits, type PanelProps, vectorProps } from './controls.ts';
import { MovementSection } from './movementSection.tsx';
import { PartsSection } from './partsSection.tsx';
import { EquipmentSection, SeatsSection } from './seatSections.tsx';

export function PropertiesPanel({ workshop, hidden }: PanelProps & { readonly hidden: boolean }) {
  const { page, current, project } = workshop;
  const rename = edits(workshop, (draft, label: string) => {
    workshop.current.label = label;
    draft.name = label;
  });
  return (
    <SidePanel side="right" label="Selected vehicle" class="vehicle-properties" hidden={hidden}>
      <h2>Selected vehicle</h2>
      <fieldset class="stack" disabled={page.showsBusy || hidden}>
        <TextField
          id="vehicle-label"
          label="Vehicle name"
          maxLength={100}
          value={textOf(current.label)}
          onChange={rename}
        />
        <ExportedId pack={project.id} id={current.id} />
        <div>
          <ModelSection workshop={workshop} />
          <PartsSection workshop={workshop} />
          <MovementSection workshop={workshop} />
          <SeatsSection workshop={workshop} />
          <EquipmentSection workshop={workshop} />
          <ControlsSection workshop={workshop} />
          <Section title="7. Custom logic">
            <Note>
              Reserved for future custom scripts and coding blocks. This workshop uses the public vehicle API;
              no block editor is included yet.
            </Note>
          </Section>
        </div>
      </fieldset>
    </SidePanel>
  );
}

function ModelSection({ workshop }: PanelProps) {
  const { draft, report } = workshop;
  const transform = (fields: VehicleDraft['model']): void =>
    void workshop.page.report(() => workshop.transformModel(fields));
  const findings = report && [...report.errors, ...report.warnings].join('\n');
  return (
    <Section title="1. Model and size" error={Boolean(findings)}>
      <Note>Choose the front and upright direction before configuring parts. Scale uses metres.</Note>
      <NumberField
        id="vehicle-model-scale"
        label="Model scale"
        min={0.001}
        max={1000}
        step={0.1}
        value={numberOf(draft.model?.scale, 1)}
        onChange={(scale) => transform({ scale })}
      />
      <AnglesField
        {...vectorProps('vehicle-model-rotation')}
        name="Model rotation"
        step={90}
        radians={tupleOf(draft.model?.rotation)}
        onChange={(rotation) => transform({ rotation })}
      />
      <ButtonRow>
        <ActionButton do="rotate-x" />
        <ActionButton do="rotate-y" />
        <ActionButton do="rotate-z" />
      </ButtonRow>
      <VectorField
        {...vectorProps('vehicle-model-offset')}
        label="Model offset (metres)"
        value={tupleOf(draft.model?.offset)}
        onChange={(offset) => transform({ offset })}
      />
      <Note id="vehicle-size">{workshop.sizeText}</Note>
      <Note id="vehicle-import-report" live error={report?.ok === false}>
        {report ? findings || 'Model parts and configuration checked.' : 'Loading model…'}
      </Note>
    </Section>
  );
}

function ControlsSection({ workshop }: PanelProps) {
  const { draft, page, definitionText } = workshop;
  const seat = seatsOf(draft)[workshop.seatIndex];
  const camera = (key: 'dist' | 'height') => ({
    value: numberOf(seat?.camera?.[key], DEFAULT_SEAT_CAMERA[key]),
    disabled: !seat,
    onChange: edits(workshop, (_draft, value: number) => {
      if (seat) seat.camera = { ...DEFAULT_SEAT_CAMERA, ...seat.camera, [key]: value };
    }),
  });
  const setController = edits(workshop, (edited, text: string) => {
    if (text.trim()) edited.controller = text.trim();
    else delete edited.controller;
  });
  const warning = controllerWarning(draft);
  return (
    <Section title="6. Controls and camera" error={warning !== undefined}>
      <NumberField
        id="vehicle-camera-distance"
        label="Camera distance (metres)"
        min={1}
        step={0.5}
        {...camera('dist')}
      />
      <NumberField
        id="vehicle-camera-height"
        label="Camera height (metres)"
        min={0}
        step={0.25}
        {...camera('height')}
      />
      {draft.kind === 'boat' && <Note>Aboard a boat, players keep their own camera.</Note>}
      <TextField
        id="vehicle-controller"
        label="Controller ID"
        placeholder="Preset controller"
        value={textOf(draft.controller)}
        onChange={setController}
      />
      {warning && (
        <Note id="vehicle-controller-warning" error>
          {warning}
        </Note>
      )}
      <Section title="Advanced configuration (JSON)">
        <Note>
          Full public vehicle definition, including physical points, entry/exit settings, mounts, handling and
          camera. Apply validates the definition; Undo restores previous values.
        </Note>
        <CodeField
          id="vehicle-definition-json"
          label="Definition"
          rows={16}
          value={workshop.typedDefinition ?? definitionText}
          onChange={(text) =>
            page.report(() => {
              workshop.typedDefinition = text === definitionText ? undefined : text;
              page.forgetFailure();
            })
          }
          onCommit={() => void page.report(() => workshop.applyTyped())}
        />
        <ActionButton do="apply-json" />
      </Section>
    </Section>
  );
}
