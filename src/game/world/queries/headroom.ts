import { CHARACTER } from '#content/stock/character.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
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
/** The part of its radius by which a body that leans against something may be under it. */
const LEANING_OVERLAP = 0.02;
const UP = new V(0, 1, 0);

const solids: Solid[] = [];
const decks: Platform[] = [];
const probe = new V();
const moved = new V();

/** Whether a body of that height fits at the position, under ceilings, platforms and props. */
export function hasHeadroom(
  { map, physics }: HeadroomWorld,
  pos: V,
  height: number,
  radius: number,
): boolean {
  const { x, y, z } = pos;
  if (map.staticMeshes?.fits(x, z, y, height, radius, CHARACTER.stepUp) === false) return false;
  const isOver = (bottom: number): boolean => bottom > y + MIN_OVERHEAD_HEIGHT && bottom < y + height;
  const isStep = (top: number): boolean => top <= y + CHARACTER.stepUp;
  const isUnder = (rect: OrientedRect): boolean =>
    rect.pushOutCircle(moved.copy(pos), radius * (1 - LEANING_OVERLAP));
  const [x0, z0, x1, z1] = [x - radius, z - radius, x + radius, z + radius];
  for (const { rect, minY, maxY, walkable } of map.solidIndex.within(x0, z0, x1, z1, solids)) {
    if (walkable && isStep(maxY)) continue;
    if (isOver(minY) && maxY > y && isUnder(rect)) return false;
  }
  const platforms = map.platformIndex.within(x0, z0, x1, z1, decks);
  for (const { rect, top, thickness = PLATFORM_THICKNESS } of platforms) {
    if (!isStep(top) && isOver(top - thickness) && isUnder(rect)) return false;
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
