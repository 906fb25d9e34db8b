import type { ActionTable } from '#studio/shared/page/studioPage.ts';
import { createPackageJsonEditor } from '#studio/shared/project/packageJsonEditor.tsx';
import { hasShell } from '#studio/shared/project/projectFiles.ts';
import type { ObjectWorkshop } from '../objectWorkshop.ts';
import type { ObjectFiles } from './projectFiles.ts';

export function fileActions(workshop: ObjectWorkshop, files: ObjectFiles): ActionTable {
  const details = createPackageJsonEditor({
    getProject: () => workshop.project,
    onApply(metadata) {
      files.setDetails(metadata);
      workshop.page.redraw();
    },
  });
  return {
    new: { label: 'New object pack', run: files.startNew },
    open: { label: 'Open project…', run: files.open },
    save: { label: 'Save project…', keys: ['Ctrl S'], run: files.save },
    'package-json': { label: 'Edit package JSON…', run: details.open },
    export: {
      label: `Export addon folder…${hasShell() ? '' : ' (desktop Studio only)'}`,
      why: files.exportReason,
      run: files.export,
    },
    workspaces: { label: 'Choose workspace…', run: files.leave },
  };
}
