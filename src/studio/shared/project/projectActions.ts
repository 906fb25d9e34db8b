// The actions that every workshop has.
import { Braces, Package } from 'lucide';
import type { ProjectMetadata, WorkshopProject } from '#content/projects/projectMetadata.ts';
import type { Action, ActionTable, StudioPage } from '../page/studioPage.ts';
import { applyPackageDetails, createPackageJsonEditor } from './packageJsonEditor.tsx';
import { hasShell } from './projectFiles.ts';
import type { ProjectStore } from './projectStore.ts';

/** What a workshop's File menu does. */
export interface FileOperations {
  startNew(): Promise<void>;
  open(): Promise<void>;
  /** Opens what the page's `FileInput` for projects received. */
  openFile(file: File): Promise<void>;
  save(): Promise<unknown>;
  export(): Promise<void>;
  /** Why the project can't be exported. */
  exportReason(): string | undefined;
  /** Returns to the workspace chooser. */
  leave(): Promise<void>;
}

/** For workshops whose export buttons say where they work. */
export const exportLabel = (label: string): string => (hasShell() ? label : `${label} (desktop Studio only)`);

/** `pack` is what the workshop makes, such as "weapon pack". */
export const fileActions = (pack: string, files: FileOperations) =>
  ({
    new: { label: `New ${pack}`, run: files.startNew },
    open: { label: 'Open project…', run: files.open },
    save: { label: 'Save project…', keys: ['Ctrl S'], run: files.save },
    export: { label: 'Export addon folder…', icon: Package, why: files.exportReason, run: files.export },
    workspaces: { label: 'Choose workspace…', run: files.leave },
  }) satisfies ActionTable;

/** Undo and redo. `onRestored` brings the workshop in line with the restored project. */
export const historyActions = <Project>(store: ProjectStore<Project>, onRestored: () => unknown) =>
  ({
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
  }) satisfies ActionTable;

/** Opens the package details dialog, whose result is one undo step. */
export function packageJsonAction<Project extends WorkshopProject>(
  page: StudioPage,
  store: ProjectStore<Project>,
  apply = (details: ProjectMetadata): void =>
    store.change((project) => applyPackageDetails(project, details)),
): Action {
  const editor = createPackageJsonEditor({
    drafts: page.drafts,
    getProject: () => store.project,
    onApply(details) {
      apply(details);
      page.note('Package details saved.');
    },
  });
  return { label: 'Edit package JSON…', icon: Braces, run: editor.open };
}
