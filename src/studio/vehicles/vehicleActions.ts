import { CircleStop, Download, Play, Scan, Upload } from 'lucide';
import { chooseFile } from '../shared/forms/panels.tsx';
import type { ActionTable } from '../shared/page/studioPage.ts';
import { applyPackageDetails, createPackageJsonEditor } from '../shared/project/packageJsonEditor.tsx';
import { removeVehicle } from './editing/library.ts';
import { panelActions } from './editing/panelActions.ts';
import type { VehicleFiles } from './editing/vehicleFiles.ts';
import type { VehicleState } from './editing/vehicleState.ts';
import { NOT_TESTABLE, type TestDrive } from './testDrive/testDrive.ts';

export function vehicleActions(state: VehicleState, files: VehicleFiles, drive: TestDrive): ActionTable {
  const { page, store, test } = state;
  const testing = () => test.running && 'Return to editing first';
  const editing = () => !test.running && 'Enter the test area first';
  const details = createPackageJsonEditor({
    getProject: () => store.project,
    onApply(applied) {
      store.edit((project) => applyPackageDetails(project, applied));
      page.redraw();
    },
  });
  return {
    ...panelActions(state),
    new: { label: 'New vehicle pack', run: files.startNew },
    open: { label: 'Open project…', run: files.open },
    save: { label: 'Save project…', keys: ['Ctrl S'], run: files.save },
    'package-json': { label: 'Edit package JSON…', run: details.open },
    export: {
      label: 'Export addon folder…',
      icon: Download,
      why: () => testing() || files.exportReason(),
      run: files.export,
    },
    workspaces: { label: 'Choose workspace…', run: () => store.leave('Leave and discard unsaved changes?') },
    undo: {
      label: 'Undo',
      keys: ['Ctrl Z'],
      why: () => testing() || (store.history.undoSteps === 0 && 'Nothing to undo'),
      run: () => store.undo() && state.refresh(),
    },
    redo: {
      label: 'Redo',
      keys: ['Ctrl Y', 'Ctrl Shift Z'],
      why: () => testing() || (store.history.redoSteps === 0 && 'Nothing to redo'),
      run: () => store.redo() && state.refresh(),
    },
    remove: { label: 'Remove selected vehicle', why: testing, run: () => removeVehicle(state) },
    import: {
      label: 'Import a GLB model…',
      icon: Upload,
      why: testing,
      run: () => chooseFile('vehicle-model-file'),
    },
    fit: { label: 'Fit model', icon: Scan, why: testing, run: () => state.preview.fit() },
    test: {
      label: 'Enter test area',
      icon: Play,
      why: () => testing() || (!state.report?.ok && NOT_TESTABLE),
      run: () => drive.start(),
    },
    stop: { label: 'Return to editing', icon: CircleStop, why: editing, run: () => test.stop() },
    'reset-test': { label: 'Reset vehicle', why: editing, run: () => drive.reset() },
    'enter-test': { label: 'Enter vehicle', why: editing, run: () => drive.board() },
    'respawn-player': {
      label: 'Respawn player',
      why: () => test.respawnState() !== 'ready' && 'Wait until the player may continue',
      run: () => test.respawn(),
    },
  };
}
