import { CHARACTER } from '#content/stock/character.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import { V } from '#core/vector.ts';
import { STEP_TOLERANCE } from '#simulation/characters/movement/walkingHeight.ts';
import type { BuiltMap, Platform, Solid } from '#simulation/map/builtMap.ts';
import { PLATFORM_THICKNESS } from '#simulation/map/mapRecord.ts';
import { isUnderLoose, type LooseWorld } from './looseGround.ts';

interface HeadroomWorld extends LooseWorld {
  readonly map: BuiltMap;
}

/** Height above the feet, in metres, from which geometry counts as overhead. */
const MIN_OVERHEAD_HEIGHT = 0.1;
/** The part of its radius by which a body that leans against something may be under it. */
const LEANING_OVERLAP = 0.02;
/** The part of its radius within which a body is under loose things. Whoever walks against them sinks in a little. */
const LOOSE_REACH = 0.75;

const solids: Solid[] = [];
const decks: Platform[] = [];
const moved = new V();

/** Whether a body of that height fits at the position, under ceilings, platforms and props. */
export function hasHeadroom(world: HeadroomWorld, pos: V, height: number, radius: number): boolean {
  const { map } = world;
  const { x, y, z } = pos;
  if (map.staticMeshes?.fits(x, z, y, height, radius, CHARACTER.stepUp) === false) return false;
  const isOver = (bottom: number): boolean => bottom > y + MIN_OVERHEAD_HEIGHT && bottom < y + height;
  const isStep = (top: number): boolean => top <= y + CHARACTER.stepUp + STEP_TOLERANCE;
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
  return !isUnderLoose(world, pos, radius * LOOSE_REACH, y + MIN_OVERHEAD_HEIGHT, y + height);
}
