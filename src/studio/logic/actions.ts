// The Logic Workshop's action table.
import { Play } from 'lucide';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { assert } from '#core/checks.ts';
import { MAX_SCRIPTS } from '#game/logic/compiler/readProject.ts';
import type { Action, ActionTable } from '#studio/shared/page/studioPage.ts';
import { compiling, type LogicFiles } from './editing/projectFiles.ts';
import type { LogicWorkshop } from './logicWorkshop.ts';
import { TestBench } from './testBench/testBench.ts';

const fileActions = (workshop: LogicWorkshop, files: LogicFiles): ActionTable => ({
  home: { label: 'Choose workspace…', run: files.leave },
  new: { label: 'New project', run: () => files.startNew() },
  open: { label: 'Open project…', keys: ['Ctrl O'], run: files.open },
  save: { label: 'Save project…', keys: ['Ctrl S'], run: files.save },
  settings: {
    label: 'Project settings…',
    run: () => Object.assign(workshop, { dialog: { kind: 'settings' } }),
  },
  export: { label: 'Export package…', run: files.export },
  'example-scoring': {
    label: 'Load Team Scoring example',
    run: () => files.startNew(logicExample('scoring')),
  },
  'example-signals': { label: 'Load Signals example', run: () => files.startNew(logicExample('signals')) },
  'example-flow': { label: 'Load Flow and Timers example', run: () => files.startNew(logicExample('flow')) },
  'example-capture': {
    label: 'Load Capture Point example',
    run: () => files.startNew(logicExample('capture')),
  },
});

function scriptActions(workshop: LogicWorkshop): ActionTable {
  const { page, unsaved } = workshop;
  const askScriptName = (title: string, name: string, apply: (name: string) => void): void => {
    workshop.dialog = { kind: 'name', title, name, apply };
  };
  return {
    undo: {
      label: 'Undo',
      keys: ['Ctrl Z'],
      why: () => !workshop.hasSteps('undo') && 'Nothing to undo',
      run: () => workshop.editor.undo(false),
    },
    redo: {
      label: 'Redo',
      keys: ['Ctrl Y', 'Ctrl Shift Z'],
      why: () => !workshop.hasSteps('redo') && 'Nothing to redo',
      run: () => workshop.editor.undo(true),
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
          workshop.openScript(id);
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
export function logicActions(workshop: LogicWorkshop, files: LogicFiles): ActionTable {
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
