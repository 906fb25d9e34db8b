import type { V, Vector3Like } from '#core/vector.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { NavGrid } from '#simulation/navigation/navGrid.ts';
import { groundHeight } from './ground.ts';

/** Search radius in metres. */
const SEARCH_RADIUS = 6;
const MAX_DROP_METRES = 2;

/**
 * Snaps the map's spots to walkable ground, so that no spawn or pickup is against a wall. Drops spots with no walkable
 * ground nearby, but never the last spawn point: that one moves as far as it must. The named points of authored maps stay
 * where nobody can stand, since they may mark a place in the air or on the water.
 */
export function snapSpots(map: BuiltMap, nav: NavGrid): void {
  const { spawnPoints, interest, anchors, bounds } = map;
  const [firstSpawn] = spawnPoints;
  const isOpen = (spot: V): boolean => {
    // A spawn marker's position is its centre, over a step above its floor; and sculpting may bury a marker.
    const floor = groundHeight(map, spot.x, spot.z, spot.y);
    if (Math.abs(spot.y - floor) > nav.maxStep && spot.y - floor <= MAX_DROP_METRES) spot.y = floor;
    const open = nav.nearestOpen(spot.x, spot.z, SEARCH_RADIUS, spot.y);
    if (open && !isSmallPlatform(map, nav, spot, open)) spot.set(open.x, open.y, open.z);
    // A coarse grid only samples its cell centres, which say little about a spot between them.
    return open !== undefined || (nav.cell > SEARCH_RADIUS / 2 && nav.bodyFits(spot.x, spot.z, spot.y));
  };
  // Filter in place: other code holds references to these two arrays.
  for (const spots of [spawnPoints, interest]) {
    let kept = 0;
    for (const spot of spots) if (isOpen(spot)) spots[kept++] = spot;
    spots.length = kept;
  }
  for (const [name, spots] of anchors) {
    const isNamedPoint = map.def.mapDocument !== undefined && name !== map.def.start;
    const kept = spots.filter((spot) => {
      const { y } = spot;
      if (isOpen(spot)) return true;
      spot.y = y;
      return isNamedPoint;
    });
    anchors.set(name, kept);
  }
  if (!firstSpawn || spawnPoints.length > 0) return;
  const { x, z } = firstSpawn;
  const reach = Math.hypot(bounds.maxX - bounds.minX, bounds.maxZ - bounds.minZ);
  // At its own height if possible, else on the terrain.
  const open = nav.nearestOpen(x, z, reach, firstSpawn.y) ?? nav.nearestOpen(x, z, reach);
  spawnPoints.push(open ? firstSpawn.set(open.x, open.y, open.z) : firstSpawn);
}

/** Whether a point is on a platform that the grid's cells miss, and the nearest open ground is across a gap. */
export function isSmallPlatform(
  map: BuiltMap,
  nav: NavGrid,
  { x, y, z }: Vector3Like,
  open: Vector3Like,
): boolean {
  if (Math.hypot(open.x - x, open.z - z) < 2 * nav.cell) return false;
  const floor = groundHeight(map, x, z, y);
  const isRaised = floor > map.heightAt(x, z) + nav.maxStep;
  return isRaised && y - floor <= nav.maxStep && nav.bodyFits(x, z, floor);
}
