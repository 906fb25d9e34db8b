// The five guided steps of the Object Workshop, and why an action can't run now.
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import type { ObjectProject } from './objectProject.ts';
import { type ObjectTestPlan, objectTestPlan, type TestAction } from './objectTestPlan.ts';
import { usableDefinition } from './usableDefinition.ts';

/**
 * Given in the browser whether or not a test is running, since going back to editing wouldn't make
 * the export possible there.
 */
export const BROWSER_EXPORT_REASON =
  'Export needs desktop Orrindel, which can write an addon folder. In the browser, Save downloads the .zbobjects project; open it in desktop Studio to export.';
export const NOT_TESTING = 'Enter the test room first';
export const NOT_EDITING = 'Return to editing first';
export const NOTHING_TO_TOGGLE = 'This object has no switch or light to toggle';

export interface ObjectWorkflowInput {
  readonly project: ObjectProject;
  /**
   * An index into `project.objects`, 0 when left out.
   */
  readonly selected?: number;
  readonly testing?: boolean;
  /** The desktop shell is present. */
  readonly native?: boolean;
  /**
   * Reopens both the save and the export step, even if they were done before.
   */
  readonly dirty?: boolean;
  /** The form holds unapplied edits. */
  readonly fieldsDirty?: boolean;
  /** Since the last change. */
  readonly tested?: boolean;
  readonly exported?: boolean;
  /** Saved or opened at least once. */
  readonly saved?: boolean;
  /**
   * Missing counts like 0: there is nothing to undo.
   */
  readonly historyLength?: number;
  readonly futureLength?: number;
}

type StepId = 'create' | 'configure' | 'test' | 'save' | 'export';

export interface ObjectWorkflow {
  readonly steps: readonly { readonly id: StepId; readonly label: string; readonly done: boolean }[];
  /**
   * Null once no step is left that can be done here, which in the browser leaves the export out of
   * account.
   */
  readonly current: StepId | null;
  readonly next: string;
  /** By action name: why it can't run, or null. */
  readonly actions: Readonly<Record<string, string | null>>;
  readonly plan: ObjectTestPlan;
}

/**
 * Computes everything from its input and keeps no state, so callers run it again after each
 * change. The plan for the selected object feeds both the hint text and the reasons.
 */
export function objectWorkflow(input: ObjectWorkflowInput): ObjectWorkflow {
  const { project, selected = 0, testing, native, dirty, fieldsDirty } = input;
  const { tested = false, saved = false, exported = false } = input;
  // A draft's definition may hold any plain data, and it is undefined if the index has no object.
  // The code below reads a label and physics, so it works with the usable form.
  const definition = usableDefinition(project.objects[selected]?.definition);
  const plan = objectTestPlan(definition);
  // The order is the order of work, because the first unfinished step becomes the current one.
  // Unapplied fields reopen the test step as well as configuring, since the test ran without them.
  const steps: ObjectWorkflow['steps'] = [
    { id: 'create', label: 'Create: choose a preset and Add object', done: project.objects.length > 0 },
    { id: 'configure', label: 'Configure: adjust settings, then Apply', done: !fieldsDirty },
    { id: 'test', label: 'Test: Enter test room and try it', done: tested && !fieldsDirty },
    { id: 'save', label: 'Save the project (.zbobjects) to reopen later', done: saved && !dirty },
    {
      id: 'export',
      label: native ? 'Export the addon folder for the game' : 'Export (desktop Orrindel only)',
      done: exported && !dirty,
    },
  ];
  // In the browser an unfinished export is passed over: a tested and saved project gives null
  // there, but `export` on the desktop.
  const current = steps.find(({ id, done }) => !done && (native || id !== 'export'))?.id ?? null;
  // While testing, the hints for the object replace the advice for the current step.
  const next = testing
    ? `In the test room: ${plan.hints.join(' ')} Then Return to editing and Save.`
    : nextStep(current, definition.label, native);
  return { steps, current, next, actions: actionReasons(input, definition, plan), plan };
}

/**
 * Each step and null has its own case and there is no default, so under strict null checks a new
 * step without a text is a compile error.
 */
function nextStep(current: StepId | null, label: string, native = false): string {
  switch (current) {
    case 'create':
      return 'Next: choose a preset and Add object.';
    case 'configure':
      return 'You have unapplied changes. Choose Apply object settings.';
    case 'test':
      return `Next: Enter test room to try "${label}".`;
    case 'save':
      return 'Next: File > Save project so you can reopen and change it later.';
    case 'export':
      return 'Next: File > Export addon folder, then restart the game to find it under Objects.';
    // Reached on the desktop after the export, but in the browser already after saving, hence the
    // two texts.
    case null:
      return native
        ? 'Done. Put the exported folder in addons/ and restart the game; find it under Objects in the spawn menu.'
        : 'Saved. Open this .zbobjects file in desktop Orrindel to export the addon.';
  }
}

function actionReasons(
  { project, testing, native, historyLength, futureLength }: ObjectWorkflowInput,
  { physics }: ObjectDefinition,
  plan: ObjectTestPlan,
): ObjectWorkflow['actions'] {
  // Tests for truthiness, so a history length of 0 and a missing one both give the reason.
  const unless = (isPossible: unknown, reason: string): string | null => (isPossible ? null : reason);
  // Exactly one of `edit` and `trial` is null at a time: the first blocks editing during a test,
  // the second blocks test actions outside it.
  const edit = unless(!testing, NOT_EDITING);
  const trial = unless(testing, NOT_TESTING);
  // The reason for the wrong mode comes first. Outside the test room, a lamp's `damage` says to
  // enter it; inside, it says which setting is missing.
  const planned = (action: TestAction, reason: string) =>
    trial ?? unless(plan.actions.includes(action), reason);
  // Null means that the action can run. `new` and `open` are free in both modes. Undo and redo
  // refer to the room's own shortcuts during a test, whatever the length of the project's history.
  return {
    apply: edit,
    add: edit,
    save: edit,
    new: null,
    open: null,
    'use-installed-model': edit,
    'import-model': edit,
    'remove-model': edit,
    'fit-collision': edit,
    remove: edit ?? unless(project.objects.length !== 1, 'Keep at least one object in the pack'),
    export: native ? edit : BROWSER_EXPORT_REASON,
    test: unless(!testing, 'Already in the test room'),
    stop: unless(testing, 'Not in the test room'),
    shoot: trial,
    activate: trial,
    deactivate: trial,
    impact: trial ?? unless(physics.mode !== 'none', 'Collision testing needs a physical object'),
    toggle: planned('toggle', NOTHING_TO_TOGGLE),
    'door-toggle': planned('door-toggle', 'Only doors open and close'),
    damage: planned('damage', 'Turn on Can be damaged and destroyed, then Apply'),
    drop: planned('drop', 'Set Physics to Movable with physics, then Apply'),
    undo: testing ? 'In the test room use Undo room edit (Ctrl+Z)' : unless(historyLength, 'Nothing to undo'),
    redo: testing ? 'In the test room use Redo room edit (Ctrl+Y)' : unless(futureLength, 'Nothing to redo'),
  };
}
