import { vehiclePackage } from '#content/projects/vehicles/exportVehicles.ts';
import { vehicleModelBytes } from '#content/projects/vehicles/vehicleProject.ts';
import { assert } from '#core/checks.ts';
import { MODES } from '#game/modes/modeCatalogue.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import { modelUrl, type TestSession } from '#studio/shared/testRoom/testSession.ts';
import type { VehicleWorkshop } from '../vehicleWorkshop.ts';
import { VEHICLE_TEST_MODE, VehicleTestMode, vehicleTestRoomDocument } from './vehicleTestArea.ts';

export const NOT_TESTABLE = 'Resolve the listed vehicle configuration issues before testing.';
const BOARDING_REACH_METRES = 10;

const START_SPOTS = {
  land: { vehicle: { x: 0, y: 2.3, z: 0 }, player: { x: 4, y: 2, z: 6 } },
  water: { vehicle: { x: 6, y: 0, z: 0 }, player: { x: 2, y: 1, z: 6 } },
};

/** Drives the current vehicle in a real world, as a temporary package. */
export class VehicleTestRoom {
  readonly session: TestSession;
  readonly #workshop: VehicleWorkshop;
  #vehicle: Vehicle | Boat | undefined;
  #type = '';
  /** What the tool bar last showed. */
  #shown = '';

  constructor(workshop: VehicleWorkshop, session: TestSession) {
    this.#workshop = workshop;
    this.session = session;
  }

  get vehicle(): Vehicle | Boat | undefined {
    return this.session.running ? this.#vehicle : undefined;
  }

  async enter(): Promise<void> {
    const workshop = this.#workshop;
    workshop.applyTyped();
    workshop.restPose();
    assert(workshop.report?.ok, NOT_TESTABLE);
    const { current, project } = workshop;
    const details = {
      id: `vehicle-preview-${Date.now().toString(36)}`,
      label: 'Workshop vehicle',
      version: '1.0.0',
    };
    const preview = { ...project, ...details, packageConfigured: true, vehicles: [current] };
    const water = workshop.draft.kind === 'boat';
    this.#vehicle = undefined;
    workshop.pick = undefined;
    MODES[VEHICLE_TEST_MODE] = VehicleTestMode;
    const runtime = await this.session.start({
      document: vehicleTestRoomDocument(water),
      playtest: VEHICLE_TEST_MODE,
      setUp: async ({ world }, owned) => {
        Object.assign(world.mode.options, { water });
        const url = modelUrl(vehicleModelBytes(current.model), owned);
        const pack = vehiclePackage(preview, { modelURL: () => url });
        owned.add(spawnRegistry.capture());
        world.packages.register(pack);
        world.packages.install(pack.id);
        this.#type = `${pack.id}.${current.id}`;
        await world.mode.game.vehicles.ready(this.#type);
        this.reset(world);
      },
    });
    if (!runtime) return;
    workshop.page.note(
      water
        ? 'Water test area. Enter the boat to test propulsion, steering and buoyancy.'
        : 'Vehicle test area. Enter the vehicle to drive/fly; F exits when safe.',
    );
  }

  leave(): void {
    this.session.stop();
    this.#workshop.page.note('Returned to editing.');
  }

  /** Puts a new vehicle and the player at their start spots. */
  reset(world: StudioWorld | undefined = this.session.runtime?.world): void {
    if (!world) return;
    const { vehicles, actors } = world.mode.game;
    const spots = START_SPOTS[world.mode.options.water ? 'water' : 'land'];
    const { player } = world;
    if (this.#vehicle && !this.#vehicle.removed) vehicles.remove(this.#vehicle);
    // Named here too, so that an unusable controller is reported instead of replaced by the kind's own.
    const { controller } = this.#workshop.draft;
    const placement = { team: player?.team, heading: Math.PI, at: spots.vehicle };
    this.#vehicle = vehicles.create(this.#type, { ...placement, controller });
    if (player?.alive) actors.place(player, spots.player);
  }

  /** Puts the player at the controls, and captures the mouse: until then, the world stands still. */
  board(): void {
    const world = this.session.runtime?.world;
    const { vehicle } = this;
    if (!world?.player || !vehicle || vehicle.removed || !(vehicle.alive || world.mode.options.water)) return;
    world.mode.game.vehicles.enter(world.player, vehicle, { seat: 0, reach: BOARDING_REACH_METRES });
    if (world.player.seated) this.session.captureMouse();
  }

  /** Such as "Car · 500 HP". */
  get readout(): string {
    const { vehicle } = this;
    const { world } = this.session.runtime ?? {};
    const { draft, current } = this.#workshop;
    if (!vehicle || !world) return '';
    const health = vehicle.removed ? 0 : world.mode.game.vehicles.inspect(vehicle).health;
    return `${draft.name ?? current.label} · ${Math.max(0, Math.round(health))} HP`;
  }

  frame(dt: number): void {
    this.session.frame(dt);
    const shown = `${this.readout} ${this.session.respawnState()}`;
    if (shown === this.#shown) return;
    this.#shown = shown;
    this.#workshop.page.redraw();
  }
}
