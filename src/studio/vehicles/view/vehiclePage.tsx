import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
import { textOf } from '#core/plainData.ts';
import { CheckField } from '#studio/shared/forms/fields.tsx';
import { ButtonRow, FileInput, ItemList, Note } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { Frame, SidePanel } from '#studio/shared/page/frame.tsx';
import { BUSY_REASON } from '#studio/shared/page/studioPage.ts';
import { ViewportPane } from '#studio/shared/viewport/viewport.tsx';
import { PROJECT_INPUT, type VehicleFiles } from '../editing/projectFiles.ts';
import {
  addPreset,
  importFile,
  isPresetAvailable,
  PRESET_UNAVAILABLE,
  showCurrent,
} from '../editing/vehicleList.ts';
import type { VehicleTestRoom } from '../testRoom/vehicleTestRoom.ts';
import type { VehicleWorkshop } from '../vehicleWorkshop.ts';
import { PropertiesPanel } from './propertiesPanel.tsx';

interface PageProps {
  readonly workshop: VehicleWorkshop;
  readonly files: VehicleFiles;
  readonly testRoom: VehicleTestRoom;
}

const MENUS = {
  File: ['new', 'open', 'save', 'package-json', 'export', '-', 'workspaces'],
  Edit: ['undo', 'redo', 'remove'],
  View: ['fit', 'test', 'stop'],
};

export function VehiclePage(props: PageProps) {
  const { project, dirty } = props.workshop.store;
  return (
    <Frame
      title="Vehicle Workshop"
      name={textOf(project.label)}
      unsaved={dirty}
      menus={MENUS}
      statusId="vehicle-status"
      footer="Vehicle authoring"
    >
      <LibraryPanel {...props} />
      <VehicleViewport {...props} />
      <PropertiesPanel workshop={props.workshop} />
    </Frame>
  );
}

function LibraryPanel({ workshop, files }: PageProps) {
  const { page, store, session } = workshop;
  const select = (index: number) =>
    page.safely(() => {
      workshop.select(index);
      return showCurrent(workshop);
    });
  const presetProblem = (id: string) => {
    if (!isPresetAvailable(id)) return PRESET_UNAVAILABLE;
    return page.showsBusy ? BUSY_REASON : undefined;
  };
  return (
    <SidePanel side="left" label="Vehicle library" hidden={session.running}>
      <h2>Start with a preset</h2>
      <Note>Each preset is an editable vehicle from the bundled vehicle package.</Note>
      <ButtonRow id="vehicle-presets" columns>
        {VEHICLE_PRESETS.map(({ id, label }) => (
          <button
            key={id}
            type="button"
            disabled={presetProblem(id) !== undefined}
            title={presetProblem(id)}
            onClick={() => page.safely(() => addPreset(workshop, id))}
          >
            {label}
          </button>
        ))}
      </ButtonRow>
      <h2>Your vehicle model</h2>
      <ActionButton do="import" />
      <FileInput
        id="vehicle-model-file"
        accept=".glb"
        onFile={(file) => page.safely(() => importFile(workshop, file))}
      />
      <FileInput
        id={PROJECT_INPUT}
        accept=".zbvehicles"
        onFile={(file) => page.safely(() => files.openFile(file))}
      />
      <Note id="vehicle-model-name">{textOf(workshop.current.model?.name) || 'No model imported'}</Note>
      <h2>Vehicles in this package</h2>
      <ItemList
        id="vehicle-list"
        labels={store.project.vehicles.map(({ label }) => textOf(label))}
        selected={workshop.selected}
        onSelect={select}
      />
      <ActionButton do="remove" />
      <h2>Export readiness</h2>
      <Note id="vehicle-export-reason" live>
        {files.exportReason() ?? 'Ready to export a self-contained vehicle addon.'}
      </Note>
      <ActionButton do="package-json">Edit package JSON</ActionButton>
      <ActionButton do="export" class={files.exportReason() ? '' : 'main'}>
        Export addon folder
      </ActionButton>
    </SidePanel>
  );
}

function VehicleViewport({ workshop, testRoom }: PageProps) {
  const { page, session } = workshop;
  const isDead = session.respawnState() !== undefined;
  const showRig = (shown: boolean) =>
    page.report(() => {
      workshop.showRig = shown;
      workshop.update();
    });
  return (
    <ViewportPane viewport={workshop.viewport} id="vehicle-viewport" label="Vehicle preview">
      <p id="vehicle-preview-label" class="viewport-label top">
        {session.running
          ? 'Click to play · F enter / exit · C view · Esc release mouse / return to editing'
          : 'Drag to orbit · wheel to zoom'}
      </p>
      <div id="vehicle-preview-tools" class="viewport-tools bottom" hidden={session.running}>
        <ActionButton do="fit" />
        <CheckField
          id="vehicle-show-rig"
          label="Show configuration points"
          value={workshop.showRig}
          onChange={showRig}
        />
        <ActionButton do="test" class="main">
          Test vehicle
        </ActionButton>
      </div>
      <div id="vehicle-test-tools" class="viewport-tools bottom" hidden={!session.running}>
        <ActionButton do="stop">Editing</ActionButton>
        <ActionButton do="reset-test" />
        <ActionButton do="enter-test" class={isDead ? '' : 'main'} />
        <ActionButton do="respawn-player" class="main" hidden={!isDead} />
        <span id="vehicle-test-info">{testRoom.info()}</span>
      </div>
    </ViewportPane>
  );
}
