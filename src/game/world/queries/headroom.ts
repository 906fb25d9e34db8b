import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { BuiltMap, Platform, Solid } from '#simulation/map/builtMap.ts';
import { PLATFORM_THICKNESS } from '#simulation/map/mapRecord.ts';
import { HEADROOM_PROBES } from '#simulation/map/staticMesh/ceilingOver.ts';
import { GROUPS } from '#simulation/physics/collisionGroups.ts';

interface HeadroomWorld {
  readonly map: BuiltMap;
  /** Undefined if physics did not start. */
  readonly physics?: { rayProp(origin: V, direction: V, range: number, groups: number): unknown } | undefined;
}

/** Height above the feet, in metres, from which geometry counts as overhead. */
const MIN_OVERHEAD_HEIGHT = 0.1;
/** Required gap above the head, in metres. */
const HEAD_CLEARANCE = 0.03;
const UP = new V(0, 1, 0);

const solids: Solid[] = [];
const decks: Platform[] = [];
const probe = new V();

/** Whether a body of that height fits at the position, under ceilings, platforms and props. */
export function hasHeadroom(
  { map, physics }: HeadroomWorld,
  pos: V,
  height: number,
  radius: number,
): boolean {
  const { x, y, z } = pos;
  if (map.staticMeshes?.fits(x, z, y, height, radius, CHARACTER.stepUp) === false) return false;
  const isOver = (bottom: number): boolean =>
    bottom > y + MIN_OVERHEAD_HEIGHT && bottom < y + height + HEAD_CLEARANCE;
  const isStep = (top: number): boolean => top <= y + CHARACTER.stepUp;
  // The corners of a rotated box inflated by the radius extend √2 times as far.
  const reach = radius * Math.SQRT2;
  for (const { rect, minY, maxY, walkable } of map.solidIndex.within(
    x - reach,
    z - reach,
    x + reach,
    z + reach,
    solids,
  )) {
    if (walkable && isStep(maxY)) continue;
    if (isOver(minY) && maxY > y && rect.contains(x, z, radius)) return false;
  }
  for (const { rect, top } of map.platformIndex.within(x - reach, z - reach, x + reach, z + reach, decks)) {
    if (!isStep(top) && isOver(top - PLATFORM_THICKNESS) && rect.contains(x, z, radius)) return false;
  }
  return !HEADROOM_PROBES.some(([side, ahead]) =>
    physics?.rayProp(
      probe.set(x + side * radius, y + MIN_OVERHEAD_HEIGHT, z + ahead * radius),
      UP,
      height - MIN_OVERHEAD_HEIGHT,
      // A corpse at the feet is not overhead.
      GROUPS.looseProps,
    ),
  );
}
