// The ground that a thing would cover, and what is in its way there.
import { OrientedRect } from '#core/orientedRect.ts';
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { SpawnEntry } from '../catalog/spawnEntry.ts';

// All in metres.
/** Kept free around what has no known size. */
const CIRCLE_GAP = 0.1;
const MAX_PROBE_HEIGHT = 1.2;
const AIR_PROBE_HEIGHT = 0.05;
const AIR_GAP = 0.25;
/** The ramps of the building kit have steps of less than this. */
const STEP_MARGIN = 0.1;

const EDGE_POINTS = 8;
const SIDES = [-1, 0, 1];
const DOWN = new V(0, -1, 0);

interface Footprint {
  /** The middle. */
  readonly point: V;
  readonly radius: number;
  /** Undefined for what needs a full circle. */
  readonly rect: OrientedRect | undefined;
  /** Points all around, up to which there may be no wall. */
  readonly edge: readonly { readonly x: number; readonly z: number }[];
}

const origin = new V();
const direction = new V();

/** That of an entry's thing: its true rectangle if its size is known, else a circle. */
export function footprintOf({ size }: SpawnEntry, point: V, yaw: number, radius: number): Footprint {
  const { x, z } = point;
  if (!size) {
    const reach = radius + CIRCLE_GAP;
    const edge = Array.from({ length: EDGE_POINTS }, (_, n) => {
      const angle = (n * 2 * Math.PI) / EDGE_POINTS;
      return { x: x + reach * Math.cos(angle), z: z + reach * Math.sin(angle) };
    });
    return { point, radius, rect: undefined, edge };
  }
  const rect = OrientedRect.ofBox(x, z, size[0], size[2], yaw);
  const edge = SIDES.flatMap((along) =>
    SIDES.filter((across) => along || across).map((across) =>
      rect.toWorld(along * rect.halfLen, across * rect.halfWid),
    ),
  );
  return { point, radius, rect, edge };
}

/** Whether the footprint reaches into a circle. */
export const reaches = ({ point, radius, rect }: Footprint, centre: V, size: number): boolean =>
  centre.distanceTo(point) < radius + size && (!rect || rect.pushOutCircle(centre.clone(), size));

/** Whether there is a wall in the footprint of a thing that is this high. */
export function isNearWall(world: World, footprint: Footprint, height: number): boolean {
  const middle = Math.min(height / 2, MAX_PROBE_HEIGHT);
  if (isWallAt(world, footprint, middle)) return true;
  return (
    middle > AIR_PROBE_HEIGHT && isInAir(world, footprint) && isWallAt(world, footprint, AIR_PROBE_HEIGHT)
  );
}

/** Looks from the middle of the footprint to its edge, at a height above it. */
function isWallAt(world: World, { point, edge }: Footprint, height: number): boolean {
  origin.copy(point).y += height;
  for (const { x, z } of edge) {
    const reach = Math.hypot(x - point.x, z - point.z);
    direction.set(x - point.x, 0, z - point.z).normalize();
    const hit = world.rayStatic(origin, direction, reach);
    if (!hit) continue;
    // What stands on a ramp is tilted like it, so low things don't reach into its upper part.
    const slope = slopeAhead(world, point.y, hit.t, reach);
    if (slope === undefined) return true;
    const above = origin.clone().setY(origin.y + STEP_MARGIN);
    if (world.rayStatic(above, direction.setY(slope).normalize(), reach)) return true;
  }
  return false;
}

/** Whether nothing carries a thing there: a wall is aimed at, which may end just above, like a fence. */
const isInAir = (world: World, { point: { x, y, z } }: Footprint): boolean =>
  world.landingHeight(x, z, y) < y - AIR_GAP &&
  !world.rayStatic(new V(x, y + AIR_PROBE_HEIGHT, z), DOWN, AIR_GAP);

/**
 * The rise over run of the floor along `direction`, if that is what a ray from `origin` met at `distance`. Undefined for
 * a wall or a step.
 */
function slopeAhead(world: World, y: number, distance: number, reach: number): number | undefined {
  const [start, middle, end] = [0, reach / 2, reach].map((away) =>
    world.landingHeight(origin.x + direction.x * away, origin.z + direction.z * away, y),
  ) as [number, number, number];
  const slope = (end - start) / reach;
  const isEven = Math.abs(middle - (start + end) / 2) < STEP_MARGIN;
  return isEven && slope < 1 && start + slope * distance > origin.y - STEP_MARGIN ? slope : undefined;
}
