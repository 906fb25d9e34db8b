import type { V } from '#core/vector.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { NavGrid } from '#simulation/navigation/navGrid.ts';

/** Metres. */
const REACH = 6;

/**
 * Moves the map's spots onto open ground, so that nobody starts and nothing lies hard against a wall. A spot without
 * open ground near it is dropped.
 */
export function snapSpots({ spawnPoints, interest, anchors }: BuiltMap, nav: NavGrid): void {
  const isOpen = (spot: V): boolean => {
    const open = nav.nearestOpen(spot.x, spot.z, REACH, spot.y);
    if (open) spot.set(open.x, open.y, open.z);
    return open !== undefined;
  };
  // Others hold these two lists.
  for (const spots of [spawnPoints, interest]) {
    let kept = 0;
    for (const spot of spots) if (isOpen(spot)) spots[kept++] = spot;
    spots.length = kept;
  }
  for (const [name, spots] of anchors) anchors.set(name, spots.filter(isOpen));
}
