import { ArrowLeft, Package, Play, Scan, Trash2, Upload } from 'lucide';
import { chooseFile } from '#studio/shared/forms/panels.tsx';
import type { ActionTable } from '#studio/shared/page/studioPage.ts';
import { historyActions, packageJsonAction } from '#studio/shared/project/projectActions.ts';
import { whileEditing } from '#studio/shared/testRoom/whileEditing.ts';
import { panelActions } from './editing/panelActions.ts';
import type { VehicleFiles } from './editing/projectFiles.ts';
import { removeVehicle } from './editing/vehicleList.ts';
import { NOT_TESTABLE, type TestDrive } from './testRoom/vehicleTestRoom.ts';
import type { VehicleState } from './vehicleWorkshop.ts';

export function vehicleActions(state: VehicleState, files: VehicleFiles, drive: TestDrive): ActionTable {
  const { page, store, test } = state;
  const editing = () => !test.running && 'Enter the test area first';
  return {
    ...panelActions(state),
    new: { label: 'New vehicle pack', run: files.startNew },
    open: { label: 'Open project…', run: files.open },
    save: { label: 'Save project…', keys: ['Ctrl S'], run: files.save },
    'package-json': packageJsonAction(page, store),
    workspaces: { label: 'Choose workspace…', run: () => store.leave('Leave and discard unsaved changes?') },
    ...whileEditing(test, {
      export: {
        label: 'Export addon folder…',
        icon: Package,
        why: files.exportReason,
        run: files.export,
      },
      ...historyActions(store, () => state.refresh()),
      remove: { label: 'Remove selected vehicle', icon: Trash2, run: () => removeVehicle(state) },
      import: {
        label: 'Import a GLB model…',
        icon: Upload,
        run: () => chooseFile('vehicle-model-file'),
      },
      fit: { label: 'Fit model', icon: Scan, run: () => state.preview.fit() },
      test: {
        label: 'Enter test area',
        icon: Play,
        why: () => !state.report?.ok && NOT_TESTABLE,
        run: () => drive.start(),
      },
    }),
    stop: {
      label: 'Return to editing',
      icon: ArrowLeft,
      why: editing,
      run() {
        test.stop();
        page.note('Returned to editing.');
      },
    },
    'reset-test': { label: 'Reset vehicle', why: editing, run: () => drive.reset() },
    'enter-test': { label: 'Enter vehicle', why: editing, run: () => drive.board() },
    'respawn-player': {
      label: 'Respawn player',
      why: () => test.respawnState() !== 'ready' && 'Wait until the player may continue',
      run: () => test.respawn(),
    },
  };
}
