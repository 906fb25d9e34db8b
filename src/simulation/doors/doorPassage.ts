// Door-aware navigation: a closed door is passable for characters that may open it and blocks all others; an open leaf
// is an obstacle at its current pose.
import { passageHit } from '#content/definitions/objects/doorGeometry.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import type { Vector3Like } from '#core/vector.ts';
import { NavEdgeList } from '../navigation/navEdges.ts';
import type { NavGrid } from '../navigation/navGrid.ts';
import type { Actor } from '../world.ts';
import { type DoorRecord, isOpen } from './doorRecord.ts';
import type { Doorways } from './doorways.ts';

/** An open leaf narrows its doorway, so it needs this much less clearance than a wall (metres). */
const OPEN_LEAF_TOLERANCE = 0.1;
const CENTRE_LINE_MARGIN = 0.02;
/** People are round: walking round the edge of an open leaf, they keep this share of their radius from its corners. */
const CORNER_SHARE = 0.5;

/** Whether a body can walk straight from a to b past a door. */
export function passesDoor(
  door: DoorRecord,
  a: Vector3Like,
  b: Vector3Like,
  radius: number,
  height: number,
  mayOpen: (door: DoorRecord) => boolean,
): boolean {
  const { solid, closed, minY, maxY } = door;
  if (isOpen(door)) {
    // The line through the middle of the doorway stays free: a body slides along the leaf.
    const free = Math.abs(closed.halfLen - closed.halfWid) - CENTRE_LINE_MARGIN;
    const gap = Math.max(Math.min(radius - OPEN_LEAF_TOLERANCE, free), radius - 2 * OPEN_LEAF_TOLERANCE);
    const misses = (rect: OrientedRect): boolean =>
      passageHit(rect, minY, maxY, a, b, gap, height) === undefined;
    if (misses(solid.rect)) return true;
    const { cx, cz, ux, uz, halfLen, halfWid } = solid.rect;
    const cut = (1 - CORNER_SHARE) * gap;
    return (
      misses(new OrientedRect(cx, cz, ux, uz, halfLen - cut, halfWid)) &&
      misses(new OrientedRect(cx, cz, ux, uz, halfLen, halfWid - cut))
    );
  }
  const hitsLeaf = passageHit(solid.rect, minY, maxY, a, b, radius, height) !== undefined;
  const isBlocking = hitsLeaf || passageHit(closed, minY, maxY, a, b, radius, height) !== undefined;
  return !isBlocking || (!isStuck(door) && mayOpen(door));
}

/** Whether the door is blocked while opening. */
const isStuck = ({ blocked, target }: DoorRecord): boolean => blocked && target === 1;

/** The door queries that a navigation view needs. */
export interface DoorQueries {
  readonly revision: number;
  /** Broad phase: the doors that a body of this radius may touch between two points. */
  along(a: Vector3Like, b: Vector3Like, radius: number): readonly DoorRecord[];
  canOperateDoors(character: Actor | undefined): boolean;
  allowed(character: Actor | undefined, door: DoorRecord, action: 'open'): boolean;
}

/**
 * A view of the grid for one character (or none). It inherits from the grid, overrides the queries that doors affect,
 * and reads the door state on every call.
 */
export function doorView(grid: NavGrid, doors: DoorQueries, doorways: Doorways, character?: Actor): NavGrid {
  const { clearance, bodyHigh, map } = grid;
  // Maximum distance to a neighbouring node, in metres: both nodes may be off their cell centres.
  const step = 2 * grid.cell;
  // A search checks the same few doors thousands of times. Modes bump the revision when permissions change.
  const permissions = new Map<DoorRecord, boolean>();
  let revision = -1;
  const mayOpen = (door: DoorRecord): boolean => {
    // Not cached: this can change without a new revision.
    if (!doors.canOperateDoors(character)) return false;
    if (revision !== doors.revision) permissions.clear();
    revision = doors.revision;
    const isAllowed = permissions.get(door) ?? doors.allowed(character, door, 'open');
    permissions.set(door, isAllowed);
    return isAllowed;
  };
  const passesAll = (near: readonly DoorRecord[], a: Vector3Like, b: Vector3Like): boolean =>
    near.every((door) => passesDoor(door, a, b, clearance, bodyHigh, mayOpen));
  const passes = (a: Vector3Like, b: Vector3Like): boolean => passesAll(doors.along(a, b, clearance), a, b);
  const canStand = (point: Vector3Like): boolean => passes(point, point);

  const view = Object.create(grid) as NavGrid;
  return Object.assign(view, {
    nodeAt(x, z, y = map.heightAt(x, z), tolerance) {
      const k = grid.nodeAt(x, z, y, tolerance);
      return k >= 0 && canStand({ x, y, z }) ? k : -1;
    },
    clear(ax, az, bx, bz, ay = map.heightAt(ax, az), by = grid.surfaceHeight(bx, bz, ay)) {
      return passes({ x: ax, y: ay, z: az }, { x: bx, y: by, z: bz }) && grid.clear(ax, az, bx, bz, ay, by);
    },
    nearestOpen(x, z, maxR = 16, y = map.heightAt(x, z), accept) {
      return view.searchOpen(x, z, maxR, y, (k) => accept?.(k) !== false && canStand(grid.point(k)));
    },
    neighbors(k, out = new NavEdgeList()) {
      grid.neighbors(k, out);
      if (!doorways.isNear(k)) return out;
      const from = grid.point(k);
      const { x, y, z } = from;
      const near = doors
        .along({ x: x - step, y, z: z - step }, { x: x + step, y, z: z + step }, clearance)
        .filter((door) => isOpen(door) || isStuck(door) || !mayOpen(door));
      if (near.length === 0) return out;
      let count = 0;
      for (let edge = 0; edge < out.count; edge++) {
        const to = out.to[edge] ?? 0;
        if (!passesAll(near, from, grid.point(to))) continue;
        out.to[count] = to;
        out.cost[count++] = out.cost[edge] ?? 0;
      }
      out.count = count;
      return out;
    },
  } satisfies Partial<NavGrid>);
}
