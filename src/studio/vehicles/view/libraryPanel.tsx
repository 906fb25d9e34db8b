import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
import { textOf } from '#core/plainData.ts';
import { ButtonRow, FileInput, ItemList, Note } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { SidePanel } from '#studio/shared/page/frame.tsx';
import { BUSY_REASON } from '#studio/shared/page/studioPage.ts';
import type { FileOperations } from '#studio/shared/project/projectActions.ts';
import { MODEL_INPUT } from '../actions.ts';
import { importModel } from '../editing/model.ts';
import { PROJECT_INPUT } from '../editing/projectFiles.ts';
import { addPreset, isPresetAvailable, PRESET_UNAVAILABLE, selectVehicle } from '../editing/vehicleList.ts';
import type { PanelProps } from './controls.ts';

interface LibraryPanelProps extends PanelProps {
  readonly files: FileOperations;
  readonly hidden: boolean;
}

export function LibraryPanel({ workshop, files, hidden }: LibraryPanelProps) {
  const { page, project, current } = workshop;
  const exportReason = files.exportReason();
  const presetProblem = (id: string) => {
    if (!isPresetAvailable(id)) return PRESET_UNAVAILABLE;
    return page.showsBusy ? BUSY_REASON : undefined;
  };
  return (
    <SidePanel side="left" label="Vehicle library" hidden={hidden}>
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
        id={MODEL_INPUT}
        accept=".glb"
        onFile={(file) => page.safely(() => importModel(workshop, file))}
      />
      <FileInput
        id={PROJECT_INPUT}
        accept=".zbvehicles"
        onFile={(file) => page.safely(() => files.openFile(file))}
      />
      <Note id="vehicle-model-name">{textOf(current.model?.name) || 'No model imported'}</Note>
      <h2>Vehicles in this package</h2>
      <ItemList
        id="vehicle-list"
        labels={project.vehicles.map(({ label }) => textOf(label))}
        selected={workshop.selected}
        onSelect={(index) => page.safely(() => selectVehicle(workshop, index))}
      />
      <ActionButton do="remove" />
      <h2>Export readiness</h2>
      <Note id="vehicle-export-reason" live>
        {exportReason || 'Ready to export a self-contained vehicle addon.'}
      </Note>
      <ActionButton do="package-json">Edit package JSON</ActionButton>
      <ActionButton do="export" class={exportReason ? '' : 'main'}>
        Export addon folder
      </ActionButton>
    </SidePanel>
  );
}
