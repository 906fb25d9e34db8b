// The actions that every workshop with a `ProjectStore` has.
import { Braces } from 'lucide';
import type { WorkshopProject } from '#content/projects/projectMetadata.ts';
import type { Action, ActionTable, StudioPage } from '../page/studioPage.ts';
import { applyPackageDetails, createPackageJsonEditor } from './packageJsonEditor.tsx';
import type { ProjectStore } from './projectStore.ts';

/** Undo and redo. `onRestored` brings the workshop in line with the restored project. */
export const historyActions = <Project>(
  store: ProjectStore<Project>,
  onRestored: () => unknown,
): ActionTable => ({
  undo: {
    label: 'Undo',
    keys: ['Ctrl Z'],
    why: () => store.history.undoSteps === 0 && 'Nothing to undo',
    run: () => store.undo() && onRestored(),
  },
  redo: {
    label: 'Redo',
    keys: ['Ctrl Y', 'Ctrl Shift Z'],
    why: () => store.history.redoSteps === 0 && 'Nothing to redo',
    run: () => store.redo() && onRestored(),
  },
});

/** Opens the package details dialog, whose result is one undo step. */
export function packageJsonAction<Project extends WorkshopProject>(
  page: StudioPage,
  store: ProjectStore<Project>,
): Action {
  const editor = createPackageJsonEditor({
    getProject: () => store.project,
    onApply(details) {
      store.change((project) => applyPackageDetails(project, details));
      page.note('Package details saved.');
    },
  });
  return { label: 'Edit package JSON…', icon: Braces, run: editor.open };
}
