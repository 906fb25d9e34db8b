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
import type { TestDrive } from '../testRoom/vehicleTestRoom.ts';
import type { VehicleState } from '../vehicleWorkshop.ts';
import { PropertiesPanel } from './propertiesPanel.tsx';

interface PageProps {
  readonly state: VehicleState;
  readonly files: VehicleFiles;
  readonly drive: TestDrive;
}

const MENUS = {
  File: ['new', 'open', 'save', 'package-json', 'export', '-', 'workspaces'],
  Edit: ['undo', 'redo', 'remove'],
  View: ['fit', 'test', 'stop'],
};

export function VehiclePage(props: PageProps) {
  const { project, dirty } = props.state.store;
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
      <PropertiesPanel state={props.state} />
    </Frame>
  );
}

function LibraryPanel({ state, files }: PageProps) {
  const { page, store, test } = state;
  const select = (index: number) =>
    page.safely(() => {
      state.select(index);
      return showCurrent(state);
    });
  const presetProblem = (id: string) => {
    if (!isPresetAvailable(id)) return PRESET_UNAVAILABLE;
    return page.showsBusy ? BUSY_REASON : undefined;
  };
  return (
    <SidePanel side="left" label="Vehicle library" hidden={test.running}>
      <h2>Start with a preset</h2>
      <Note>Each preset is an editable vehicle from the bundled vehicle package.</Note>
      <ButtonRow id="vehicle-presets" columns>
        {VEHICLE_PRESETS.map(({ id, label }) => (
          <button
            key={id}
            type="button"
            disabled={presetProblem(id) !== undefined}
            title={presetProblem(id)}
            onClick={() => page.safely(() => addPreset(state, id))}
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
        onFile={(file) => page.safely(() => importFile(state, file))}
      />
      <FileInput
        id={PROJECT_INPUT}
        accept=".zbvehicles"
        onFile={(file) => page.safely(() => files.openFile(file))}
      />
      <Note id="vehicle-model-name">{textOf(state.current.model?.name) || 'No model imported'}</Note>
      <h2>Vehicles in this package</h2>
      <ItemList
        id="vehicle-list"
        labels={store.project.vehicles.map(({ label }) => textOf(label))}
        selected={state.selected}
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

function VehicleViewport({ state, drive }: PageProps) {
  const { page, test } = state;
  const isDead = test.respawnState() !== undefined;
  const showRig = (shown: boolean) =>
    page.report(() => {
      state.showRig = shown;
      state.update();
    });
  return (
    <ViewportPane viewport={state.viewport} id="vehicle-viewport" label="Vehicle preview">
      <p id="vehicle-preview-label" class="viewport-label top">
        {test.running
          ? 'Click to play · F enter / exit · C view · Esc release mouse / return to editing'
          : 'Drag to orbit · wheel to zoom'}
      </p>
      <div id="vehicle-preview-tools" class="viewport-tools bottom" hidden={test.running}>
        <ActionButton do="fit" />
        <CheckField
          id="vehicle-show-rig"
          label="Show configuration points"
          value={state.showRig}
          onChange={showRig}
        />
        <ActionButton do="test" class="main">
          Test vehicle
        </ActionButton>
      </div>
      <div id="vehicle-test-tools" class="viewport-tools bottom" hidden={!test.running}>
        <ActionButton do="stop">Editing</ActionButton>
        <ActionButton do="reset-test" />
        <ActionButton do="enter-test" class={isDead ? '' : 'main'} />
        <ActionButton do="respawn-player" class="main" hidden={!isDead} />
        <span id="vehicle-test-info">{drive.info()}</span>
      </div>
    </ViewportPane>
  );
}
