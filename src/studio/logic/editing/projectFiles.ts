// The project as a file: new, open, save and export.
import { newLogicProject } from '#content/projects/logic/logicProject.ts';
import { assert } from '#core/checks.ts';
import { CompileError } from '#game/logic/compiler/compileError.ts';
import { compileLogicProject } from '#game/logic/compiler/compileProject.ts';
import { readLogicProjectDraft } from '#game/logic/compiler/readProject.ts';
import type { FileOperations } from '#studio/shared/project/projectActions.ts';
import { hasShell, ProjectFiles } from '#studio/shared/project/projectFiles.ts';
import type { LogicWorkshop } from '../logicWorkshop.ts';

export const PROJECT_INPUT = 'logic-open';
const DISCARD_QUESTION = 'Discard unsaved changes?';

export interface LogicFiles extends Omit<FileOperations, 'exportReason'> {
  startNew(project?: unknown): Promise<void>;
}

/** Runs something that checks or compiles the project. If that fails, it shows the block at fault. */
export function compiling<Result>(workshop: LogicWorkshop, compile: () => Result): Result {
  try {
    return compile();
  } catch (failure) {
    if (failure instanceof CompileError) workshop.openScript(failure.scriptId, failure.block);
    throw failure;
  }
}

export function createLogicFiles(workshop: LogicWorkshop): LogicFiles {
  const { page, unsaved } = workshop;
  const files = new ProjectFiles(unsaved, {
    kind: 'logic',
    inputId: PROJECT_INPUT,
    limitMiB: 4,
    tooLarge: 'Logic project exceeds 4 MiB.',
    onOpen(text, name) {
      load(JSON.parse(text));
      page.note(`Opened ${name}`);
    },
  });

  function load(next: unknown): void {
    const project = readLogicProjectDraft(next);
    const { project: previous, selected } = workshop;
    workshop.project = project;
    try {
      // A file can hold blocks that the editor can't build; find that out before the open project is gone.
      for (const { id } of project.scripts.toReversed()) workshop.loadTab(id);
    } catch (failure) {
      workshop.project = previous;
      workshop.loadTab(selected);
      throw failure;
    }
    workshop.selectedElement = undefined;
    workshop.stopTest();
    unsaved.markClean();
  }

  return {
    open: () => files.open(DISCARD_QUESTION),
    openFile: (file) => files.openFile(file),
    leave: () => unsaved.leave(DISCARD_QUESTION),

    async startNew(project = newLogicProject()) {
      if (!(await files.mayStartNew(DISCARD_QUESTION))) return;
      load(project);
      page.note('');
    },

    save: () =>
      files.save({
        project() {
          const project = compiling(workshop, () => readLogicProjectDraft(workshop.project));
          const text = JSON.stringify(project, null, hasShell() ? 0 : 2);
          return { text, name: `${project.id || 'logic-project'}.zblogic` };
        },
      }),

    async export() {
      compiling(workshop, () => compileLogicProject(workshop.project));
      assert(hasShell(), 'Open desktop Orrindel to export the package folder.');
      const exported = await files.export(JSON.stringify(workshop.project));
      if (exported) page.note(`Exported ${exported.path}`);
    },
  };
}
