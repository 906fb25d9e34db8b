// Tries the selected object in a small authoring world, in which the pack is installed as a temporary package.
import { input } from '#client/input/deviceInput.ts';
import { awaitDoorVisuals } from '#client/presentation/visuals/doorVisual.ts';
import type { MapDocument } from '#content/documents/mapDocument.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { objectModelBytes } from '#content/projects/objects/objectModel.ts';
import { objectPackData } from '#content/projects/objects/objectPackage.ts';
import type { ValidObjectProject } from '#content/projects/objects/objectProject.ts';
import { NOT_TESTING } from '#content/projects/objects/objectWorkflow.ts';
import { assert } from '#core/checks.ts';
import type { Disposal } from '#core/disposal.ts';
import type { PackageManifest } from '#game/packages/packageManifest.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import type { MovementMode } from '#game/sandbox/workflow/authoringMotion.ts';
import { findInteraction } from '#simulation/interaction/findInteraction.ts';
import type { ObjectSnapshot } from '#simulation/objects/state/objectRecord.ts';
import { type StudioWorld, setPose } from '#studio/shared/runtime/studioWorld.ts';
import { modelUrl, type TestSession } from '#studio/shared/testRoom/testSession.ts';
import { apply } from '../editing/objectList.ts';
import type { ObjectWorkshop } from '../objectWorkshop.ts';
import { GROUND_METRES, giveTestRifle, refillTestRifle, setupObjectTestRoom } from './testOperations.ts';
import { Workbench, workbenchFields } from './workbench.ts';

const ROOM_METRES = 32;
const SPAWN = [0, GROUND_METRES, 7] as const;
const READOUT_INTERVAL_MS = 200;
const NEXT_MOVEMENT = { walk: 'fly', fly: 'noclip', noclip: 'walk' } as const;

function roomDocument(): MapDocument {
  const room = newMap({ id: 'object-test-room', size: ROOM_METRES });
  if (room.data.terrain) room.data.terrain.origin = [-ROOM_METRES / 2, GROUND_METRES, -ROOM_METRES / 2];
  room.data.spawn = [...SPAWN];
  return room;
}

/** Installs the pack's objects under the package id `id`, and loads their models. Throws the reason of a failure. */
async function installTestRoomDefinitions(
  { packages, objectModels }: StudioWorld,
  project: ValidObjectProject,
  id: string,
  owned: Disposal,
): Promise<void> {
  const { objects, models } = objectPackData(project, id, (_, model) =>
    modelUrl(objectModelBytes(model), owned),
  );
  owned.add(spawnRegistry.capture());
  packages.register({
    id,
    version: '1.0.0',
    provides: { objects: Object.keys(objects), objectModels: Object.keys(models) },
    install(api) {
      for (const [name, model] of Object.entries(models)) api.objectModels.define(name, model);
      for (const [name, object] of Object.entries(objects)) api.objects.define(name, object);
    },
  } satisfies PackageManifest);
  packages.install(id);
  for (const name of Object.keys(models)) await objectModels.load(name);
}

/** Such as "Health: 35 · Fixed · Timer: fuse 1.2s". `time` is the world's. */
export function liveStateText(object: ObjectSnapshot | undefined, time: number): string {
  if (!object) return 'Tested object removed. Return to editing and test again, or select a remaining part.';
  const { health, released, frozen, timers, lastError } = object;
  const running = timers.map(({ name, endsAt }) => `${name} ${Math.max(0, endsAt - time).toFixed(1)}s`);
  return [
    health === null ? 'Not damageable' : `Health: ${Number(health.toFixed(1))}`,
    released ? 'Broken loose' : frozen ? 'Fixed' : 'Movable',
    running.length > 0 && `Timer: ${running.join(', ')}`,
    lastError && `Rule error: ${lastError.reason}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

export class ObjectTestRoom {
  readonly session: TestSession;
  /** Set while testing. */
  workbench: Workbench | undefined;
  /** The package id of the pack in the current room. */
  previewNamespace = '';
  movement: MovementMode = 'walk';
  /** The tested object's state. */
  readout = '';
  readonly #workshop: ObjectWorkshop;
  readonly #fields = workbenchFields();
  #revision = 0;
  #shown = { at: 0, key: '' };

  constructor(workshop: ObjectWorkshop, session: TestSession) {
    this.#workshop = workshop;
    this.session = session;
    workshop.page.drafts.add({
      label: 'the test room',
      isEdited: () => this.workbench?.edited === true,
      apply: () => assert(false, 'Save the room as an assembly'),
    });
  }

  /** The world and its workbench; throws while editing. */
  get active(): { readonly world: StudioWorld; readonly workbench: Workbench } {
    const { workbench, session } = this;
    assert(workbench && session.runtime, NOT_TESTING);
    return { world: session.runtime.world, workbench };
  }

  /** Runs an operation on the workbench, whose success outdates a shown failure. */
  withWorkbench(operation: (workbench: Workbench) => void): void {
    operation(this.active.workbench);
    this.#workshop.page.forgetFailure();
  }

  async enter(): Promise<void> {
    const workshop = this.#workshop;
    if (workshop.testing) return;
    const project = apply(workshop);
    const { current, store } = workshop;
    const { revision } = store;
    const namespace = `studio-preview-${++this.#revision}`;
    let workbench: Workbench | undefined;
    const runtime = await this.session.start({
      document: roomDocument(),
      setUp: async ({ world }, owned) => {
        await installTestRoomDefinitions(world, project, namespace, owned);
        const { game } = world.mode;
        const setup = setupObjectTestRoom(game, `${namespace}.${current.id}`, current.definition);
        if (world.player) setPose(world.player, { position: SPAWN, yaw: 0, pitch: -0.1 });
        giveTestRifle(world);
        await awaitDoorVisuals(world.doors.list);
        workbench = new Workbench(game, setup, this.#fields);
      },
    });
    if (!runtime) return;
    Object.assign(this, { workbench, previewNamespace: namespace, readout: '' });
    Object.assign(workshop, { testing: true, testedRevision: revision });
    this.#shown = { at: 0, key: '' };
    workshop.page.note(
      `Test room active. Click the room to walk around. ${workshop.workflow.plan.hints.join(' ')}`,
    );
  }

  leave(): void {
    if (!this.workbench) return;
    this.workbench = undefined;
    this.#workshop.testing = false;
    this.session.stop();
    this.#workshop.page.note(
      'Returned to editing. Your object settings are unchanged; test room objects were discarded.',
    );
  }

  cycleMovement(): void {
    this.movement = NEXT_MOVEMENT[this.movement];
    this.#workshop.page.note(
      `Movement: ${this.movement}${this.movement === 'walk' ? '' : ' (Space up, C down)'}`,
    );
  }

  frame(dt: number): void {
    const { world } = this.active;
    const { player } = world;
    refillTestRifle(world);
    if (!input.locked) {
      // Drops, impacts and fuses play out while the cursor is free.
      if (this.movement === 'walk') world.simulate(dt);
      else {
        // In flight the world stands still, but the rifle must get ready for the next test shot.
        world.doors.update(dt);
        if (player) player.cooldown = Math.max(0, player.cooldown - dt);
      }
    } else if (player) {
      if (input.wasPressed('KeyF')) findInteraction(player, world)?.run();
      const pullsTrigger = input.mouseHeld || input.clicked;
      if (pullsTrigger && player.item.def.kind === 'gun') world.mode.game.combat.fireWeapon(player);
    }
    this.session.frame(dt, input.locked ? this.movement : 'paused');
    if (performance.now() - this.#shown.at > READOUT_INTERVAL_MS) this.#updateReadout();
  }

  /** Redraws the page if what it shows of the room has changed. */
  #updateReadout(): void {
    const { world, workbench } = this.active;
    const { objects } = workbench.game;
    const tested = workbench.liveTestObject;
    this.readout = liveStateText(tested && objects.inspect(tested), world.time);
    const key = `${this.readout} ${objects.all().length} ${input.locked}`;
    if (key !== this.#shown.key) this.#workshop.page.redraw();
    this.#shown = { at: performance.now(), key };
  }
}
