import { vehiclePackage } from '#content/projects/vehicles/exportVehicles.ts';
import { vehicleModelBytes } from '#content/projects/vehicles/vehicleProject.ts';
import { assert } from '#core/checks.ts';
import { MODES } from '#game/modes/modeCatalogue.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import { modelUrl } from '#studio/shared/testRoom/testSession.ts';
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
  readonly #workshop: VehicleWorkshop;
  #vehicle: Vehicle | Boat | undefined;
  #type = '';

  constructor(workshop: VehicleWorkshop) {
    this.#workshop = workshop;
  }

  get vehicle(): Vehicle | Boat | undefined {
    return this.#workshop.session.running ? this.#vehicle : undefined;
  }

  async enter(): Promise<void> {
    const workshop = this.#workshop;
    workshop.restPose();
    assert(workshop.report?.ok, NOT_TESTABLE);
    const { current, store } = workshop;
    const details = {
      id: `vehicle-preview-${Date.now().toString(36)}`,
      label: 'Workshop vehicle',
      version: '1.0.0',
    };
    const project = { ...store.project, ...details, packageConfigured: true, vehicles: [current] };
    const water = workshop.draft.kind === 'boat';
    this.#vehicle = undefined;
    workshop.pick = undefined;
    MODES[VEHICLE_TEST_MODE] = VehicleTestMode;
    const runtime = await workshop.session.start({
      document: vehicleTestRoomDocument(water),
      playtest: VEHICLE_TEST_MODE,
      setUp: async ({ world }, owned) => {
        Object.assign(world.mode.options, { water });
        const url = modelUrl(vehicleModelBytes(current.model), owned);
        const pack = vehiclePackage(project, { modelURL: () => url });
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

  /** Puts a new vehicle and the player at their start spots. */
  reset(world: StudioWorld | undefined = this.#workshop.session.runtime?.world): void {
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

  board(): void {
    const world = this.#workshop.session.runtime?.world;
    const { vehicle } = this;
    if (!world?.player || !vehicle || vehicle.removed || !(vehicle.alive || world.mode.options.water)) return;
    world.mode.game.vehicles.enter(world.player, vehicle, { seat: 0, reach: BOARDING_REACH_METRES });
  }

  /** Such as "Car · 500 HP". */
  info(): string {
    const { vehicle } = this;
    const { session, draft, current } = this.#workshop;
    if (!vehicle || !session.runtime) return '';
    const health = vehicle.removed ? 0 : session.runtime.world.mode.game.vehicles.inspect(vehicle).health;
    return `${draft.name ?? current.label} · ${Math.max(0, Math.round(health))} HP`;
  }
}
