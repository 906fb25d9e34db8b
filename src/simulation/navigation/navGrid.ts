import type { BuiltMap } from '../map/builtMap.ts';
import type { Bounds } from '../map/mapRecord.ts';
import type { Actor } from '../world.ts';
import { findNarrowPlaces } from './narrowPlaces.ts';
import { NavNodes } from './navNodes.ts';
import { type Walker, walkStraight } from './straightWalk.ts';
import { findSurfaces, frameOf } from './surfaces.ts';
import { Surroundings } from './surroundings.ts';
import { ARRIVAL, WayList, Ways } from './ways.ts';

export interface NavSettings extends Walker {
  /** Metres along a side of a cell. */
  readonly cell: number;
  /** The ground that the grid covers. */
  readonly area: Bounds;
}

/** A position on open ground, and its node. */
export interface NavPoint {
  x: number;
  y: number;
  z: number;
  k: number;
}

/** What the running world's doors give each grid of the map. */
interface DoorViews {
  navigationView(grid: NavGrid, actor?: Actor): NavGrid;
}

const PERSON: Walker = { clearance: 0.55, bodyLow: 0.5, bodyHigh: 1.8, maxStep: 0.8, maxSlope: 0.8 };
const MOST_OPEN_POINTS = 8192;

/**
 * Where a body of a given size can stand and walk on a built map: floors above each other, bridges and piers
 * included. It is built once; only the solids that stand around are looked up anew for each straight walk.
 * It knows nothing of doors: `forActor` gives the grid as somebody sees it who may or may not open them.
 */
export class NavGrid extends NavNodes implements NavSettings {
  readonly map: BuiltMap;
  readonly area: Bounds;
  readonly clearance: number;
  readonly bodyLow: number;
  readonly bodyHigh: number;
  readonly maxStep: number;
  readonly maxSlope: number;
  readonly openCache = new Map<string, NavPoint | undefined>();
  private readonly near: Surroundings;
  private readonly ways: Ways;

  constructor(map: BuiltMap, settings: Partial<NavSettings> = {}) {
    const walker = { ...PERSON, ...settings };
    const { cell = map.def.navCell ?? 1, area = map.bounds } = settings;
    const frame = frameOf(area, cell);
    const surfaces = findSurfaces(map, walker, frame);
    super(frame, surfaces, walker.maxStep);
    findNarrowPlaces(map, walker, this, surfaces.crowded);
    this.map = map;
    this.area = area;
    this.clearance = walker.clearance;
    this.bodyLow = walker.bodyLow;
    this.bodyHigh = walker.bodyHigh;
    this.maxStep = walker.maxStep;
    this.maxSlope = walker.maxSlope;
    this.near = new Surroundings(map, walker);
    this.ways = new Ways(this, map, walker);
  }

  /** Where one stands on a node. */
  point(k: number): NavPoint {
    return { x: this.cx(k), y: this.ground[k] ?? 0, z: this.cz(k), k };
  }

  bodyFits(x: number, z: number, y: number): boolean {
    return y >= this.map.heightAt(x, z) - this.maxStep && this.near.gather(x, z, x, z).bodyFits(x, z, y);
  }

  /** The height on which a walker stands at the point when it comes from `fromY`. */
  surfaceHeight(x: number, z: number, fromY: number): number {
    return this.near.gather(x, z, x, z).surfaceHeight(x, z, fromY);
  }

  /** The open node at the point that is nearest to the height y, −1 when none is near enough. */
  nodeAt(x: number, z: number, y = this.map.heightAt(x, z), tolerance = this.maxStep): number {
    const cell = this.index(x, z);
    return cell < 0 ? -1 : this.openNode(cell, y, tolerance);
  }

  walkable(x: number, z: number, y?: number): boolean {
    return this.nodeAt(x, z, y) >= 0;
  }

  /** Whether the body can walk straight from a to b, and arrives at the height `by` when one is given. */
  clear(
    ax: number,
    az: number,
    bx: number,
    bz: number,
    ay = this.map.heightAt(ax, az),
    by?: number,
  ): boolean {
    const arrival = walkStraight(this, this.near.reset(), this, ax, az, bx, bz, ay);
    return arrival !== undefined && (by === undefined || Math.abs(arrival - by) < ARRIVAL);
  }

  /** Writes the ways that lead away from a node into `out`, and answers it. */
  neighbors(k: number, out = new WayList()): WayList {
    return this.ways.from(k, out);
  }

  /** Whether `neighbors` has its answer ready. Where it has not, `explore` prepares it bit by bit. */
  isExplored(k: number): boolean {
    return this.ways.knows(k);
  }

  /** Answers whether the ground around the node is explored now. */
  explore(k: number): boolean {
    return this.ways.explore(k);
  }

  /** Has the ways found anew between two corners, where something fixed was put, moved or taken away. */
  groundChanged(minX: number, minZ: number, maxX: number, maxZ: number): void {
    this.ways.forget(minX, minZ, maxX, maxZ);
  }

  /** The nearest open point within `maxR` metres at about the height y. It is the caller's own. */
  nearestOpen(x: number, z: number, maxR = 16, y = this.map.heightAt(x, z)): NavPoint | undefined {
    const key = `${Math.round(x * 1000)},${Math.round(z * 1000)},${Math.round(y * 1000)},${maxR}`;
    let point = this.openCache.get(key);
    if (!point && !this.openCache.has(key)) {
      point = this.searchOpen(x, z, maxR, y);
      if (this.openCache.size >= MOST_OPEN_POINTS) this.openCache.clear();
      this.openCache.set(key, point);
    }
    return point && { ...point };
  }

  /**
   * The point itself where it is open, else the middle of the nearest open cell. A metre up or down counts as
   * two metres away. Nodes that `accept` refuses are passed over.
   */
  searchOpen(
    x: number,
    z: number,
    maxR: number,
    y: number,
    accept?: (k: number) => boolean,
  ): NavPoint | undefined {
    const here = this.nodeAt(x, z, y);
    if (here >= 0) return { x, y: this.surfaceHeight(x, z, this.ground[here] ?? 0), z, k: here };

    const reach = Math.ceil(maxR / this.cell);
    const column = Math.floor((x - this.x0) / this.cell);
    const row = Math.floor((z - this.z0) / this.cell);
    let best = -1;
    let least = Infinity;
    for (let j = Math.max(0, row - reach); j <= Math.min(this.h - 1, row + reach); j++) {
      for (let i = Math.max(0, column - reach); i <= Math.min(this.w - 1, column + reach); i++) {
        for (let k = j * this.w + i; k >= 0; k = this.above(k)) {
          const apart = Math.abs((this.ground[k] ?? 0) - y);
          if (this.blocked[k] || apart > this.maxStep) continue;
          const distance = Math.hypot(this.cx(k) - x, this.cz(k) - z);
          const score = distance + 2 * apart;
          if (distance > maxR || score >= least || (accept && !accept(k))) continue;
          best = k;
          least = score;
        }
      }
    }
    return best < 0 ? undefined : this.point(best);
  }

  /** The grid as a character sees it, or as nobody in particular does: with the doors that it may not open shut. */
  forActor(actor?: Actor): NavGrid {
    const doors = this.map.doorSystem as DoorViews | undefined;
    return doors?.navigationView(this, actor) ?? this;
  }
}
