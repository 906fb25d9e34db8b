import { runAll } from '#core/disposal.ts';
import type { Restorable } from '#core/restorable.ts';
import { type PeopledWorld, removePeople } from '#game/world/step/clearBodies.ts';
import type { Boat, Vehicle } from '../world/craft.ts';

interface Inhabited extends PeopledWorld {
  vehicles: readonly Vehicle[];
  boats: readonly Boat[];
  readonly replication: { untrack(entity: object): void };
  readonly objects: { all(): object[]; remove(handle: object): void };
}

/** Makes the world's entities restorable: rollback removes those that were added since the capture. */
export const newcomers = (world: Inhabited): Restorable => ({
  capture() {
    const { characters, vehicles, boats } = world;
    const objects = new Set(world.objects.all());
    const since = <Thing>(now: readonly Thing[], before: readonly Thing[]): Thing[] => {
      const known = new Set(before);
      return now.filter((thing) => !known.has(thing));
    };
    return () => {
      const people = since(world.characters, characters);
      if (people.length > 0) removePeople(world, new Set(people));
      const crafts: (Vehicle | Boat)[] = [...since(world.vehicles, vehicles), ...since(world.boats, boats)];
      world.vehicles = world.vehicles.filter((vehicle) => !crafts.includes(vehicle));
      world.boats = world.boats.filter((boat) => !crafts.includes(boat));
      const things = world.objects.all().filter((thing) => !objects.has(thing));
      for (const gone of [...people, ...crafts]) world.replication.untrack(gone);
      runAll([
        ...crafts.map((craft) => () => craft.dispose()),
        ...things.map((thing) => () => world.objects.remove(thing)),
      ]);
    };
  },
});
