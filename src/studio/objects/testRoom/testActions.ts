import { ArrowLeft, Play } from 'lucide';
import { remapAssembly } from '#content/projects/objects/objectPackage.ts';
import { LOCAL_NAMESPACE } from '#content/projects/objects/objectProject.ts';
import { NOTHING_TO_TOGGLE } from '#content/projects/objects/objectWorkflow.ts';
import { assert } from '#core/checks.ts';
import type { ObjectHandle } from '#simulation/objects/state/objectRecord.ts';
import type { Action, ActionTable } from '#studio/shared/page/studioPage.ts';
import { chosenAssembly, saveAssembly } from '../editing/savedAssemblies.ts';
import type { ObjectWorkshop } from '../objectWorkshop.ts';
import type { ObjectTestRoom } from './objectTestRoom.ts';
import { addAssembly, addPart, joinParts, placePart, removePart, wireParts } from './roomEdits.ts';
import {
  damageTestObject,
  dropTestObject,
  fireObjectTestShot,
  launchObjectImpact,
  TEST_DAMAGE,
  TEST_LIFT_METRES,
} from './testOperations.ts';
import type { Workbench } from './workbench.ts';

const DISCARD_ROOM_QUESTION = 'Discard the parts and connections that are not saved as an assembly?';

function tested({ liveTestObject }: Workbench): ObjectHandle {
  assert(liveTestObject, 'The tested object is gone. Return to editing and enter the test room again.');
  return liveTestObject;
}

function toggle(workbench: Workbench): void {
  const { objects } = workbench.game;
  const testSwitch =
    workbench.testSwitch && objects.has(workbench.testSwitch) ? workbench.testSwitch : undefined;
  assert(testSwitch || workbench.hasTestLamp, NOTHING_TO_TOGGLE);
  objects.signal(testSwitch ?? tested(workbench), 'toggle');
}

function toggleDoor({ game: { objects } }: Workbench): void {
  const door = objects.all().find((handle) => objects.inspect(handle).definition.components.door);
  assert(door, 'No door in test room');
  objects.signal(door, 'toggle');
}

/** Entering and leaving the room, and the ways to try the object. */
export function testActions({ page }: ObjectWorkshop, testRoom: ObjectTestRoom): ActionTable {
  /** `run` returns the status text. */
  const onObject = (
    label: string,
    run: (object: ObjectHandle, active: ObjectTestRoom['active']) => string,
  ): Action => ({
    label,
    run() {
      const { active } = testRoom;
      page.note(run(tested(active.workbench), active));
    },
  });
  return {
    test: { label: 'Enter test room', icon: Play, run: () => testRoom.enter() },
    stop: {
      label: 'Return to editing',
      icon: ArrowLeft,
      keys: ['Esc'],
      async run() {
        if (testRoom.workbench?.edited && !(await page.confirm(DISCARD_ROOM_QUESTION))) return;
        testRoom.leave();
      },
    },
    toggle: { label: 'Toggle test switch', run: () => testRoom.withWorkbench(toggle) },
    'door-toggle': { label: 'Preview door open / close', run: () => testRoom.withWorkbench(toggleDoor) },
    shoot: onObject('Fire test rifle', (object, { world, workbench }) => {
      const fired = fireObjectTestShot(world, object);
      workbench.refresh();
      return fired
        ? 'Fired a real rifle round at the object.'
        : 'Wait for the rifle to be ready, then fire again.';
    }),
    impact: onObject('Launch impact weight', (object, { world, workbench }) => {
      workbench.needSpace(1);
      launchObjectImpact(world, object);
      testRoom.movement = 'walk';
      return 'Launched a real physics weight. Collision force is measured by the engine.';
    }),
    activate: onObject('Activate / start timer', (object, { workbench }) => {
      workbench.game.objects.signal(object, 'activate');
      return 'Sent Activate. Timers and custom activation rules now run.';
    }),
    deactivate: onObject('Deactivate / cancel timer', (object, { workbench }) => {
      workbench.game.objects.signal(object, 'deactivate');
      return 'Sent Deactivate.';
    }),
    damage: onObject(`Script damage ${TEST_DAMAGE}`, (object, { workbench }) => {
      const { destroyed, health } = damageTestObject(workbench.game, object);
      workbench.refresh();
      return destroyed
        ? 'Destroyed: it broke at 0 health, as it will in the game. Return to editing and enter again to retry.'
        : `Hit for ${TEST_DAMAGE} damage: ${Number(health?.toFixed(1) ?? 0)} health left.`;
    }),
    drop: onObject('Lift and drop', (object, { workbench }) => {
      dropTestObject(workbench.game, object);
      testRoom.movement = 'walk';
      return `Lifted ${TEST_LIFT_METRES} m and released: physics runs in Walk mode. Walk into it to push it.`;
    }),
  };
}

/** List these before the project's undo and redo: while testing, they take over their keys. */
export function workbenchActions(workshop: ObjectWorkshop, testRoom: ObjectTestRoom): ActionTable {
  const edit = (label: string, run: (workbench: Workbench) => void): Action => ({
    label,
    run: () => testRoom.withWorkbench(run),
  });
  const history = (label: string, direction: 'undo' | 'redo', ...keys: string[]): Action => ({
    label,
    get keys() {
      return testRoom.workbench && keys;
    },
    run: () => testRoom.workbench && testRoom.withWorkbench((workbench) => workbench.stepHistory(direction)),
  });
  return {
    'room-add': edit('Add part', addPart),
    'room-remove': edit('Remove part', removePart),
    'room-transform': edit('Apply placement', placePart),
    'room-wire': edit('Connect selected parts', wireParts),
    'room-joint': edit('Connect with physics', joinParts),
    'room-undo': history('Undo room edit', 'undo', 'Ctrl Z'),
    'room-redo': history('Redo room edit', 'redo', 'Ctrl Y', 'Ctrl Shift Z'),
    'room-capture': edit('Save room as assembly in this pack', (workbench) => {
      const { game, fields } = workbench;
      const captured = game.assemblies.capture(game.objects.all(), { label: fields.assemblyLabel.trim() });
      const definition = remapAssembly(captured, testRoom.previewNamespace, LOCAL_NAMESPACE);
      saveAssembly(workshop, { id: fields.assemblyId.trim(), definition });
      workbench.edited = false;
    }),
    'assembly-restore': edit('Add saved assembly to test room', (workbench) => {
      const saved = workshop.project.assemblies?.[chosenAssembly(workshop)];
      assert(saved, 'Select a saved assembly');
      const { edited } = workbench;
      addAssembly(workbench, remapAssembly(saved.definition, LOCAL_NAMESPACE, testRoom.previewNamespace));
      // A saved assembly is still in the pack.
      workbench.edited = edited;
    }),
  };
}
