// The Vehicle Workshop's action table.
import { Scan, Trash2, Upload } from 'lucide';
import { chooseFile } from '#studio/shared/forms/panels.tsx';
import type { ActionTable } from '#studio/shared/page/studioPage.ts';
import {
  type FileOperations,
  fileActions,
  historyActions,
  packageJsonAction,
} from '#studio/shared/project/projectActions.ts';
import { whileEditing } from '#studio/shared/testRoom/whileEditing.ts';
import { panelActions } from './editing/panelActions.ts';
import { removeVehicle } from './editing/vehicleList.ts';
import { testActions } from './testRoom/testActions.ts';
import type { VehicleTestRoom } from './testRoom/vehicleTestRoom.ts';
import type { VehicleWorkshop } from './vehicleWorkshop.ts';

export const MODEL_INPUT = 'vehicle-model-file';

/** Undo first takes back what was typed or chosen but not applied, and nothing else. */
function undoActions(workshop: VehicleWorkshop): ActionTable {
  const { undo, redo } = historyActions(workshop.store, () => workshop.refresh());
  return {
    undo: {
      ...undo,
      why: () => !workshop.hasUnapplied && undo.why(),
      run() {
        if (!workshop.hasUnapplied) return undo.run();
        workshop.dropUnapplied();
        workshop.page.forgetStatus();
      },
    },
    redo: {
      ...redo,
      run() {
        workshop.applyTyped();
        return redo.run();
      },
    },
  };
}

/** The actions that edit the project or change the preview. */
const editActions = (workshop: VehicleWorkshop): ActionTable => ({
  ...undoActions(workshop),
  remove: { label: 'Remove selected vehicle', icon: Trash2, run: () => removeVehicle(workshop) },
  import: { label: 'Import a GLB model…', icon: Upload, run: () => chooseFile(MODEL_INPUT) },
  fit: { label: 'Fit model', icon: Scan, run: () => workshop.preview.fit() },
  ...panelActions(workshop),
});

export function vehicleActions(
  workshop: VehicleWorkshop,
  files: FileOperations,
  testRoom: VehicleTestRoom,
): ActionTable {
  const { export: exportPack, ...always } = fileActions('vehicle pack', files);
  return {
    ...always,
    'package-json': packageJsonAction(workshop.page, workshop.store),
    ...whileEditing(testRoom.session, { export: exportPack, ...editActions(workshop) }),
    ...testActions(workshop, testRoom),
  };
}
