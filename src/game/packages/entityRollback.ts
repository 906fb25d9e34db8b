import { runAll } from '#core/disposal.ts';
import type { Restorable } from '#core/restorable.ts';
import { type CharacterListWorld, removeCharacters } from '#game/world/step/removeCharacters.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';

interface EntityWorld extends CharacterListWorld {
  vehicles: readonly Vehicle[];
  boats: readonly Boat[];
  readonly replication: { untrack(entity: object): void };
  readonly objects: { all(): object[]; remove(handle: object): void };
}

/** Makes the world's entities restorable: rollback removes those that were added since the capture. */
export const entityRollback = (world: EntityWorld): Restorable => ({
  capture() {
    const { characters, vehicles, boats } = world;
    const objects = new Set(world.objects.all());
    const since = <Entity>(now: readonly Entity[], before: readonly Entity[]): Entity[] => {
      const known = new Set(before);
      return now.filter((entity) => !known.has(entity));
    };
    return () => {
      const added = since(world.characters, characters);
      if (added.length > 0) removeCharacters(world, new Set(added));
      const crafts: (Vehicle | Boat)[] = [...since(world.vehicles, vehicles), ...since(world.boats, boats)];
      world.vehicles = world.vehicles.filter((vehicle) => !crafts.includes(vehicle));
      world.boats = world.boats.filter((boat) => !crafts.includes(boat));
      const addedObjects = world.objects.all().filter((entity) => !objects.has(entity));
      for (const gone of [...added, ...crafts]) world.replication.untrack(gone);
      runAll([
        ...crafts.map((craft) => () => craft.dispose()),
        ...addedObjects.map((entity) => () => world.objects.remove(entity)),
      ]);
    };
  },
});
