import { Play } from 'lucide';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { newLogicProject } from '#content/projects/logic/logicProject.ts';
import { assert } from '#core/checks.ts';
import { CompileError } from '#game/logic/compiler/compileError.ts';
import { compileLogicProject } from '#game/logic/compiler/compileProject.ts';
import { MAX_SCRIPTS, readLogicProjectDraft } from '#game/logic/compiler/readProject.ts';
import type { Action, ActionTable } from '#studio/shared/page/studioPage.ts';
import { hasShell, ProjectFiles } from '#studio/shared/project/projectFiles.ts';
import type { LogicWorkshop } from './logicWorkshop.ts';
import { TestBench } from './testBench/testBench.ts';

const DISCARD = 'Discard unsaved changes?';

function replaceProject(workshop: LogicWorkshop, next: unknown): void {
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
  workshop.unsaved.markClean();
}

export const createLogicFiles = (workshop: LogicWorkshop): ProjectFiles =>
  new ProjectFiles(workshop.unsaved, {
    kind: 'logic',
    inputId: 'logic-open',
    limitMiB: 4,
    tooLarge: 'Logic project exceeds 4 MiB.',
    onOpen(text, name) {
      replaceProject(workshop, JSON.parse(text));
      workshop.page.note(`Opened ${name}`);
    },
  });

/** Runs something that checks or compiles the project. If that fails, it shows the block at fault. */
function compiling<Result>(workshop: LogicWorkshop, compile: () => Result): Result {
  try {
    return compile();
  } catch (failure) {
    if (failure instanceof CompileError) workshop.openScript(failure.scriptId, failure.block);
    throw failure;
  }
}

function fileActions(workshop: LogicWorkshop, files: ProjectFiles): ActionTable {
  const { page, unsaved } = workshop;
  const replacing = (label: string, project: () => unknown): Action => ({
    label,
    async run() {
      if (!(await unsaved.mayDiscard(DISCARD))) return;
      replaceProject(workshop, project());
      page.note('');
    },
  });
  return {
    home: { label: 'Choose workspace…', run: () => unsaved.leave(DISCARD) },
    new: replacing('New project', newLogicProject),
    open: { label: 'Open project…', keys: ['Ctrl O'], run: () => files.open(DISCARD) },
    save: {
      label: 'Save project…',
      keys: ['Ctrl S'],
      async run() {
        const project = compiling(workshop, () => readLogicProjectDraft(workshop.project));
        const text = JSON.stringify(project, null, hasShell() ? 0 : 2);
        const saved = await files.save(text, `${project.id || 'logic-project'}.zblogic`);
        if (saved) page.note(saved.downloaded ? 'Project downloaded.' : `Saved ${saved.name}`);
      },
    },
    settings: {
      label: 'Project settings…',
      run: () => Object.assign(workshop, { dialog: { kind: 'settings' } }),
    },
    export: {
      label: 'Export package…',
      async run() {
        compiling(workshop, () => compileLogicProject(workshop.project));
        assert(hasShell(), 'Open desktop Orrindel to export the package folder.');
        const exported = await files.export(JSON.stringify(workshop.project));
        if (exported) page.note(`Exported ${exported.path}`);
      },
    },
    'example-scoring': replacing('Load Team Scoring example', () => logicExample('scoring')),
    'example-signals': replacing('Load Signals example', () => logicExample('signals')),
    'example-flow': replacing('Load Flow and Timers example', () => logicExample('flow')),
    'example-capture': replacing('Load Capture Point example', () => logicExample('capture')),
  };
}

function scriptActions(workshop: LogicWorkshop): ActionTable {
  const { page, unsaved } = workshop;
  const askScriptName = (title: string, name: string, apply: (name: string) => void): void => {
    workshop.dialog = { kind: 'name', title, name, apply };
  };
  return {
    undo: {
      label: 'Undo',
      why: () => !workshop.hasSteps('undo') && 'Nothing to undo',
      run: () => workshop.editor.workspace.undo(false),
    },
    redo: {
      label: 'Redo',
      why: () => !workshop.hasSteps('redo') && 'Nothing to redo',
      run: () => workshop.editor.workspace.undo(true),
    },
    'add-script': {
      label: '+',
      run() {
        const count = workshop.project.scripts.length;
        assert(count < MAX_SCRIPTS, 'This project already has 30 scripts.');
        askScriptName('Add script', `Script ${count + 1}`, (name) => {
          const id = crypto.randomUUID();
          workshop.project = {
            ...workshop.project,
            scripts: [...workshop.project.scripts, { id, name, workspace: {} }],
          };
          workshop.selectedElement = undefined;
          workshop.loadTab(id);
          unsaved.mark();
        });
      },
    },
    rename: {
      label: 'Rename script…',
      run: () =>
        askScriptName('Rename script', workshop.script.name, (name) => {
          workshop.updateScript({ name });
          unsaved.mark();
        }),
    },
    remove: {
      label: 'Remove script…',
      async run() {
        const scripts = workshop.project.scripts.filter(({ id }) => id !== workshop.selected);
        const [first] = scripts;
        assert(first, 'Keep at least one script in the project.');
        if (!(await page.confirm(`Remove ${workshop.script.name}?`, 'Remove'))) return;
        workshop.project = { ...workshop.project, scripts };
        workshop.loadTab(first.id);
        workshop.stopTest();
        unsaved.mark();
      },
    },
    test: {
      label: 'Run test',
      icon: Play,
      run() {
        workshop.setPalette({ open: false });
        workshop.stopTest();
        workshop.testBench = compiling(workshop, () => new TestBench(workshop.project, workshop.inputs));
        void workshop.runTestStep((testBench) => testBench.started());
      },
    },
  };
}

/** Every action first takes the editor's blocks into the project. */
export function logicActions(workshop: LogicWorkshop, files: ProjectFiles): ActionTable {
  const synced = (action: Action): Action => ({
    ...action,
    run() {
      workshop.sync();
      return action.run();
    },
  });
  const actions = Object.entries({ ...fileActions(workshop, files), ...scriptActions(workshop) });
  return Object.fromEntries(actions.map(([name, action]) => [name, synced(action)]));
}
