// How navigation sees doors: a shut one is a way for those who may open it and a wall for the others, and an open
// leaf stands in the way where it is.
import { passageHit } from '#content/definitions/doorGeometry.ts';
import type { NavGrid } from '../navigation/navGrid.ts';
import { WayList } from '../navigation/ways.ts';
import type { Actor } from '../world.ts';
import { type DoorRecord, isOpen } from './doorRecord.ts';
import type { Doorways } from './doorways.ts';

export interface Feet {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

/** People brush past an open leaf that narrows its doorway: it may come so much nearer than walls, in metres. */
const BRUSH = 0.1;

/** Whether a body can walk straight from a to b past a door. */
export function passesDoor(
  door: DoorRecord,
  a: Feet,
  b: Feet,
  radius: number,
  height: number,
  mayOpen: (door: DoorRecord) => boolean,
): boolean {
  const { solid, closed, minY, maxY } = door;
  if (isOpen(door)) return passageHit(solid.rect, minY, maxY, a, b, radius - BRUSH, height) === undefined;
  const meetsLeaf = passageHit(solid.rect, minY, maxY, a, b, radius, height) !== undefined;
  const isInWay = meetsLeaf || passageHit(closed, minY, maxY, a, b, radius, height) !== undefined;
  return !isInWay || (!isStuck(door) && mayOpen(door));
}

/** Whether something keeps the door from opening. */
const isStuck = ({ blocked, target }: DoorRecord): boolean => blocked && target === 1;

/** What a view asks of the doors. */
export interface DoorsInWay {
  readonly revision: number;
  /** The doors that a body of this radius may meet between two points. */
  along(a: Feet, b: Feet, radius: number): readonly DoorRecord[];
  hasHands(character: Actor | undefined): boolean;
  allowed(character: Actor | undefined, door: DoorRecord, action: 'open'): boolean;
}

/**
 * A grid as a character sees it, or as nobody in particular does. It is the grid itself but for what doors change,
 * and reads them at every call.
 */
export function doorView(grid: NavGrid, doors: DoorsInWay, doorways: Doorways, character?: Actor): NavGrid {
  const { clearance, bodyHigh, map } = grid;
  // Metres from a node to its neighbours at most: in both cells one may stand beside the middle.
  const step = 2 * grid.cell;
  // A search asks about the same few doors thousands of times, and modes say when their answers change.
  const answers = new Map<DoorRecord, boolean>();
  let revision = -1;
  const mayOpen = (door: DoorRecord): boolean => {
    // Nobody says when that changes.
    if (!doors.hasHands(character)) return false;
    if (revision !== doors.revision) answers.clear();
    revision = doors.revision;
    const answer = answers.get(door) ?? doors.allowed(character, door, 'open');
    answers.set(door, answer);
    return answer;
  };
  const passesAll = (near: readonly DoorRecord[], a: Feet, b: Feet): boolean =>
    near.every((door) => passesDoor(door, a, b, clearance, bodyHigh, mayOpen));
  const passes = (a: Feet, b: Feet): boolean => passesAll(doors.along(a, b, clearance), a, b);
  const canStand = (point: Feet): boolean => passes(point, point);

  const view = Object.create(grid) as NavGrid;
  return Object.assign(view, {
    nodeAt(x, z, y = map.heightAt(x, z), tolerance) {
      const k = grid.nodeAt(x, z, y, tolerance);
      return k >= 0 && canStand({ x, y, z }) ? k : -1;
    },
    clear(ax, az, bx, bz, ay = map.heightAt(ax, az), by = grid.surfaceHeight(bx, bz, ay)) {
      return passes({ x: ax, y: ay, z: az }, { x: bx, y: by, z: bz }) && grid.clear(ax, az, bx, bz, ay, by);
    },
    nearestOpen(x, z, maxR = 16, y = map.heightAt(x, z)) {
      return view.searchOpen(x, z, maxR, y, (k) => canStand(grid.point(k)));
    },
    neighbors(k, out = new WayList()) {
      grid.neighbors(k, out);
      if (!doorways.isNear(k)) return out;
      const from = grid.point(k);
      const { x, y, z } = from;
      const near = doors
        .along({ x: x - step, y, z: z - step }, { x: x + step, y, z: z + step }, clearance)
        .filter((door) => isOpen(door) || isStuck(door) || !mayOpen(door));
      if (near.length === 0) return out;
      let count = 0;
      for (let way = 0; way < out.count; way++) {
        const to = out.to[way] ?? 0;
        if (!passesAll(near, from, grid.point(to))) continue;
        out.to[count] = to;
        out.cost[count++] = out.cost[way] ?? 0;
      }
      out.count = count;
      return out;
    },
  } satisfies Partial<NavGrid>);
}
