// A world for vehicle tests and benchmarks: a wide plain or an open sea, with the presets registered as "test.<id>".
import { newVehicle } from '#content/projects/vehicles/newVehicle.ts';
import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { CharacterInput } from '../../controls/characterInput.ts';
import type { BuiltMap } from '../../map/builtMap.ts';
import type { Kit } from '../../map/kit.ts';
import { Physics } from '../../physics/physics.ts';
import { kitMap } from '../../testing/kitMap.ts';
import type { Vehicle } from '../base/vehicle.ts';
import type { Boat } from '../boat/boat.ts';

/** Metres from the centre to the edge of the ground. */
const EXTENT = 4000;
const SEA_FLOOR = -20;

interface Options {
  readonly physics?: boolean;
  readonly sea?: boolean;
  readonly build?: (kit: Kit) => void;
  /** Replaces the plain. */
  readonly map?: BuiltMap;
}

export class ProvingGround extends SmallWorld {
  readonly controls = this.packages.controls;

  static async open({
    physics = true,
    sea = false,
    build = () => {},
    map,
  }: Options = {}): Promise<ProvingGround> {
    const y = sea ? SEA_FLOOR : 0;
    const terrainTriangles = () => ({
      vertices: Float32Array.from(
        [-1, 1].flatMap((x) => [-1, 1].flatMap((z) => [x * EXTENT, y, z * EXTENT])),
      ),
      indices: Uint32Array.of(0, 1, 2, 2, 1, 3),
    });
    const world = new ProvingGround(
      map ?? kitMap(build, { heightAt: () => y, ocean: sea, terrainTriangles }),
      { seed: 1 },
    );
    // Only now, so that the navigation grids stay small.
    if (!map) Object.assign(world.bounds, { minX: -EXTENT, maxX: EXTENT, minZ: -EXTENT, maxZ: EXTENT });
    for (const { id } of VEHICLE_PRESETS) world.defineVehicle(id, id);
    if (physics) world.physics = await Physics.create(world);
    return world;
  }

  /** Registers "test.<name>": a preset with some fields replaced. */
  defineVehicle(name: string, preset: string, changes: object = {}): string {
    return this.vehicleDefinitions.define('test', `test.${name}`, {
      ...newVehicle(preset).definition,
      ...changes,
    });
  }

  /** Adds a vehicle of the team "red". */
  spawn<Kind extends Vehicle | Boat = Vehicle>(typeId: string, x = 0, y = 0, z = 0, heading = 0): Kind {
    return this.addVehicle(typeId, 'red', 0xff0000, new V(x, y, z), heading) as Kind;
  }

  /** Puts a new character of the team "red" in the first free seat, looking ahead and holding the input. */
  crew(entity: Vehicle | Boat, input: Partial<CharacterInput> = {}): Character {
    const character = this.character(0, 0, 0, { team: 'red' });
    character.yaw = entity.heading + Math.PI;
    if (entity.kind !== 'boat') entity.enter(character);
    else if (entity.helm && character.board(entity, entity.helm.standSpot)) character.sit(entity.helm);
    Object.assign(character.input, input);
    return character;
  }
}
