import { Play } from 'lucide';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { newLogicProject } from '#content/projects/logic/logicProject.ts';
import { assert } from '#core/checks.ts';
import { CompileError } from '#game/logic/compiler/compileError.ts';
import { compileLogicProject } from '#game/logic/compiler/compileProject.ts';
import { MAX_SCRIPTS, readLogicProjectDraft } from '#game/logic/compiler/readProject.ts';
import type { Action, ActionTable } from '#studio/shared/page/studioPage.ts';
import { hasShell, ProjectFiles } from '#studio/shared/project/projectFiles.ts';
import type { LogicState } from './logicWorkshop.ts';
import { TestBench } from './testBench/testBench.ts';

const DISCARD = 'Discard unsaved changes?';

function replaceProject(state: LogicState, next: unknown): void {
  const project = readLogicProjectDraft(next);
  const { project: previous, selected } = state;
  state.project = project;
  try {
    // A file can hold blocks that the editor can't build; find that out before the open project is gone.
    for (const { id } of project.scripts.toReversed()) state.loadTab(id);
  } catch (failure) {
    state.project = previous;
    state.loadTab(selected);
    throw failure;
  }
  state.selectedElement = undefined;
  state.stopTest();
  state.unsaved.markClean();
}

export const createLogicFiles = (state: LogicState): ProjectFiles =>
  new ProjectFiles(state.unsaved, {
    kind: 'logic',
    inputId: 'logic-open',
    limitMiB: 4,
    tooLarge: 'Logic project exceeds 4 MiB.',
    onOpen(text, name) {
      replaceProject(state, JSON.parse(text));
      state.page.note(`Opened ${name}`);
    },
  });

/** Runs something that checks or compiles the project. If that fails, it shows the block at fault. */
function compiling<Result>(state: LogicState, compile: () => Result): Result {
  try {
    return compile();
  } catch (failure) {
    if (failure instanceof CompileError) state.openScript(failure.scriptId, failure.block);
    throw failure;
  }
}

function fileActions(state: LogicState, files: ProjectFiles): ActionTable {
  const { page, unsaved } = state;
  const replacing = (label: string, project: () => unknown): Action => ({
    label,
    async run() {
      if (!(await unsaved.mayDiscard(DISCARD))) return;
      replaceProject(state, project());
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
        const project = compiling(state, () => readLogicProjectDraft(state.project));
        const text = JSON.stringify(project, null, hasShell() ? 0 : 2);
        const saved = await files.save(text, `${project.id || 'logic-project'}.zblogic`);
        if (saved) page.note(saved.downloaded ? 'Project downloaded.' : `Saved ${saved.name}`);
      },
    },
    settings: {
      label: 'Project settings…',
      run: () => Object.assign(state, { dialog: { kind: 'settings' } }),
    },
    export: {
      label: 'Export package…',
      async run() {
        compiling(state, () => compileLogicProject(state.project));
        assert(hasShell(), 'Open desktop Orrindel to export the package folder.');
        const exported = await files.export(JSON.stringify(state.project));
        if (exported) page.note(`Exported ${exported.path}`);
      },
    },
    'example-scoring': replacing('Load Team Scoring example', () => logicExample('scoring')),
    'example-signals': replacing('Load Signals example', () => logicExample('signals')),
    'example-flow': replacing('Load Flow and Timers example', () => logicExample('flow')),
    'example-capture': replacing('Load Capture Point example', () => logicExample('capture')),
  };
}

function scriptActions(state: LogicState): ActionTable {
  const { page, unsaved } = state;
  const askScriptName = (title: string, name: string, apply: (name: string) => void): void => {
    state.dialog = { kind: 'name', title, name, apply };
  };
  return {
    undo: {
      label: 'Undo',
      why: () => !state.hasSteps('undo') && 'Nothing to undo',
      run: () => state.editor.workspace.undo(false),
    },
    redo: {
      label: 'Redo',
      why: () => !state.hasSteps('redo') && 'Nothing to redo',
      run: () => state.editor.workspace.undo(true),
    },
    'add-script': {
      label: '+',
      run() {
        const count = state.project.scripts.length;
        assert(count < MAX_SCRIPTS, 'This project already has 30 scripts.');
        askScriptName('Add script', `Script ${count + 1}`, (name) => {
          const id = crypto.randomUUID();
          state.project = {
            ...state.project,
            scripts: [...state.project.scripts, { id, name, workspace: {} }],
          };
          state.selectedElement = undefined;
          state.loadTab(id);
          unsaved.mark();
        });
      },
    },
    rename: {
      label: 'Rename script…',
      run: () =>
        askScriptName('Rename script', state.script.name, (name) => {
          state.updateScript({ name });
          unsaved.mark();
        }),
    },
    remove: {
      label: 'Remove script…',
      async run() {
        const scripts = state.project.scripts.filter(({ id }) => id !== state.selected);
        const [first] = scripts;
        assert(first, 'Keep at least one script in the project.');
        if (!(await page.confirm(`Remove ${state.script.name}?`, 'Remove'))) return;
        state.project = { ...state.project, scripts };
        state.loadTab(first.id);
        state.stopTest();
        unsaved.mark();
      },
    },
    test: {
      label: 'Run test',
      icon: Play,
      run() {
        state.setPalette({ open: false });
        state.stopTest();
        state.bench = compiling(state, () => new TestBench(state.project, state.inputs));
        void state.runTestStep((bench) => bench.started());
      },
    },
  };
}

/** Every action first takes the editor's blocks into the project. */
export function logicActions(state: LogicState, files: ProjectFiles): ActionTable {
  const synced = (action: Action): Action => ({
    ...action,
    run() {
      state.sync();
      return action.run();
    },
  });
  const actions = Object.entries({ ...fileActions(state, files), ...scriptActions(state) });
  return Object.fromEntries(actions.map(([name, action]) => [name, synced(action)]));
}
