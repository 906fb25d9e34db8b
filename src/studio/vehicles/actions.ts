import { ArrowLeft, Package, Play, Scan, Trash2, Upload } from 'lucide';
import { chooseFile } from '#studio/shared/forms/panels.tsx';
import type { ActionTable } from '#studio/shared/page/studioPage.ts';
import { historyActions, packageJsonAction } from '#studio/shared/project/projectActions.ts';
import { whileEditing } from '#studio/shared/testRoom/whileEditing.ts';
import { panelActions } from './editing/panelActions.ts';
import type { VehicleFiles } from './editing/projectFiles.ts';
import { removeVehicle } from './editing/vehicleList.ts';
import { NOT_TESTABLE, type VehicleTestRoom } from './testRoom/vehicleTestRoom.ts';
import type { VehicleWorkshop } from './vehicleWorkshop.ts';

export function vehicleActions(
  workshop: VehicleWorkshop,
  files: VehicleFiles,
  testRoom: VehicleTestRoom,
): ActionTable {
  const { page, store, session } = workshop;
  const editing = () => !session.running && 'Enter the test area first';
  return {
    ...panelActions(workshop),
    new: { label: 'New vehicle pack', run: files.startNew },
    open: { label: 'Open project…', run: files.open },
    save: { label: 'Save project…', keys: ['Ctrl S'], run: files.save },
    'package-json': packageJsonAction(page, store),
    workspaces: { label: 'Choose workspace…', run: () => store.leave('Leave and discard unsaved changes?') },
    ...whileEditing(session, {
      export: {
        label: 'Export addon folder…',
        icon: Package,
        why: files.exportReason,
        run: files.export,
      },
      ...historyActions(store, () => workshop.refresh()),
      remove: { label: 'Remove selected vehicle', icon: Trash2, run: () => removeVehicle(workshop) },
      import: {
        label: 'Import a GLB model…',
        icon: Upload,
        run: () => chooseFile('vehicle-model-file'),
      },
      fit: { label: 'Fit model', icon: Scan, run: () => workshop.preview.fit() },
      test: {
        label: 'Enter test area',
        icon: Play,
        why: () => !workshop.report?.ok && NOT_TESTABLE,
        run: () => testRoom.enter(),
      },
    }),
    stop: {
      label: 'Return to editing',
      icon: ArrowLeft,
      why: editing,
      run() {
        session.stop();
        page.note('Returned to editing.');
      },
    },
    'reset-test': { label: 'Reset vehicle', why: editing, run: () => testRoom.reset() },
    'enter-test': { label: 'Enter vehicle', why: editing, run: () => testRoom.board() },
    'respawn-player': {
      label: 'Respawn player',
      why: () => session.respawnState() !== 'ready' && 'Wait until the player may continue',
      run: () => session.respawn(),
    },
  };
}
