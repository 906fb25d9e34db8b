// The Object Workshop's action table.
import { Check, Plus, Scan, Upload } from 'lucide';
import { chooseFile } from '#studio/shared/forms/panels.tsx';
import type { ActionTable } from '#studio/shared/page/studioPage.ts';
import { exportLabel, fileActions, packageJsonAction } from '#studio/shared/project/projectActions.ts';
import { chooseInstalledModel, fitCollision, removeModel } from './editing/model.ts';
import { addPreset, apply, removeObject, stepHistory } from './editing/objectList.ts';
import type { ObjectFiles } from './editing/projectFiles.ts';
import { removeAssembly } from './editing/savedAssemblies.ts';
import type { ObjectWorkshop } from './objectWorkshop.ts';
import type { ObjectTestRoom } from './testRoom/objectTestRoom.ts';
import { testActions, workbenchActions } from './testRoom/testActions.ts';

export const MODEL_INPUT = 'object-model-file';

/** The actions that edit the project. */
export const editActions = (workshop: ObjectWorkshop): ActionTable => ({
  apply: { label: 'Apply object settings', icon: Check, run: () => apply(workshop) },
  add: { label: 'Add object', icon: Plus, run: () => addPreset(workshop) },
  remove: { label: 'Remove selected', run: () => removeObject(workshop) },
  undo: { label: 'Undo', keys: ['Ctrl Z'], run: () => stepHistory(workshop, 'undo') },
  redo: { label: 'Redo', keys: ['Ctrl Y', 'Ctrl Shift Z'], run: () => stepHistory(workshop, 'redo') },
  'use-installed-model': { label: 'Use selected addon model', run: () => chooseInstalledModel(workshop) },
  'import-model': { label: 'Import GLB model…', icon: Upload, run: () => chooseFile(MODEL_INPUT) },
  'remove-model': { label: 'Use a simple box', run: () => removeModel(workshop) },
  'fit-collision': { label: 'Fit collision box to model', icon: Scan, run: () => fitCollision(workshop) },
  'assembly-remove': { label: 'Remove assembly from pack', run: () => removeAssembly(workshop) },
});

/** Disables each action while the workflow has a reason against it. An action's own reason comes first. */
export function withWorkflowReasons(workshop: ObjectWorkshop, actions: ActionTable): ActionTable {
  for (const [name, action] of Object.entries(actions)) {
    const { why } = action;
    action.why = () => why?.() || (workshop.workflow.actions[name] ?? undefined);
  }
  return actions;
}

export function objectActions(
  workshop: ObjectWorkshop,
  files: ObjectFiles,
  testRoom: ObjectTestRoom,
): ActionTable {
  const { export: exportPack, ...always } = fileActions('object pack', files);
  return withWorkflowReasons(workshop, {
    ...workbenchActions(workshop, testRoom),
    ...testActions(workshop, testRoom),
    ...editActions(workshop),
    ...always,
    export: { ...exportPack, label: exportLabel(exportPack.label) },
    'package-json': packageJsonAction(workshop.page, workshop.store, files.setDetails),
  });
}
