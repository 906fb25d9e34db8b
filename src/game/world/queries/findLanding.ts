import type { V } from '#core/vector.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';

/** The boat and deck position on which a character falling at the point lands. */
export function findLanding(boats: readonly Boat[], point: V): { boat: Boat; spot: V } | undefined {
  for (const boat of boats) {
    const spot = boat.landingSpot(point);
    if (spot) return { boat, spot };
  }
  return undefined;
}
