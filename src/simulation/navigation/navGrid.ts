import type { Bounds } from '#core/bounds.ts';
import { flatDistance, lerp } from '#core/math.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import type { Actor } from '../world.ts';
import { buildNodes } from './buildNodes.ts';
import { BuiltGaps } from './builtGaps.ts';
import { withoutMargin } from './doorwayNodes.ts';
import { LocalColliders } from './localColliders.ts';
import { ARRIVAL_TOLERANCE, NavEdgeList, NavEdges } from './navEdges.ts';
import { NavNodes } from './navNodes.ts';
import { squeezesThrough } from './squeeze.ts';
import { type Walker, walkStraight } from './straightWalk.ts';
import { isAtEdge } from './surfaces.ts';

export interface NavSettings extends Walker {
  /** Cell size in metres. */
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

/** The door system's interface to the navigation grids. */
interface DoorViews {
  navigationView(grid: NavGrid, actor?: Actor): NavGrid;
}

const DEFAULT_WALKER: Walker = {
  clearance: 0.55,
  bodyLow: 0.5,
  bodyHigh: 1.8,
  maxStep: 0.8,
  maxSlope: 0.8,
  riserTolerance: 0,
};
const MAX_OPEN_CACHE_SIZE = 8192;

/** Builds a grid over many calls of the generator. The constructor does it at once. */
export function* buildNavGrid(map: BuiltMap, settings: Partial<NavSettings>): Generator<void, NavGrid> {
  return new NavGrid(map, settings, yield* nodesFor(map, settings));
}

const nodesFor = (map: BuiltMap, settings: Partial<NavSettings>): Generator<void, NavNodes> => {
  const { cell = map.def.navCell ?? 1, area = map.bounds } = settings;
  return buildNodes(map, { ...DEFAULT_WALKER, ...settings }, cell, area);
};

function allNodes(map: BuiltMap, settings: Partial<NavSettings>): NavNodes {
  const work = nodesFor(map, settings);
  let step = work.next();
  while (!step.done) step = work.next();
  return step.value;
}

/**
 * A multi-layer navigation grid for a body of a given size, including stacked floors, bridges and piers. It is built
 * once; only straight-walk tests query the current solids. It ignores doors: `forActor` returns a view that applies a
 * character's door permissions.
 */
export class NavGrid extends NavNodes implements NavSettings {
  readonly map: BuiltMap;
  readonly area: Bounds;
  readonly clearance: number;
  readonly bodyLow: number;
  readonly bodyHigh: number;
  readonly maxStep: number;
  readonly maxSlope: number;
  readonly riserTolerance: number;
  readonly footing: number | undefined;
  readonly openCache = new Map<string, NavPoint | undefined>();
  private readonly near: LocalColliders;
  /** The same for a body without its margin. */
  private readonly tight: LocalColliders;
  private readonly edges: NavEdges;
  readonly gaps: BuiltGaps;

  constructor(map: BuiltMap, settings: Partial<NavSettings> = {}, nodes = allNodes(map, settings)) {
    super(nodes);
    const walker = { ...DEFAULT_WALKER, ...settings };
    const { area = map.bounds } = settings;
    this.map = map;
    this.area = area;
    this.clearance = walker.clearance;
    this.bodyLow = walker.bodyLow;
    this.bodyHigh = walker.bodyHigh;
    this.maxStep = walker.maxStep;
    this.maxSlope = walker.maxSlope;
    this.riserTolerance = walker.riserTolerance;
    this.footing = walker.footing;
    this.near = new LocalColliders(map, walker);
    this.tight = new LocalColliders(map, withoutMargin(walker));
    this.edges = new NavEdges(this, map, walker);
    this.gaps = new BuiltGaps(map, walker, this, this.edges);
  }

  /** A node's position. */
  point(k: number): NavPoint {
    return { x: this.cx(k), y: this.ground[k] ?? 0, z: this.cz(k), k };
  }

  bodyFits(x: number, z: number, y: number): boolean {
    return y >= this.map.heightAt(x, z) - this.maxStep && this.near.gather(x, z, x, z).bodyFits(x, z, y);
  }

  /** The standing height at the point for a body arriving from `fromY`. */
  surfaceHeight(x: number, z: number, fromY: number): number {
    return this.near.gather(x, z, x, z).surfaceHeight(x, z, fromY);
  }

  /** The open node at the point that is nearest to the height y; −1 if none is within the tolerance. */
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
    return arrival !== undefined && (by === undefined || Math.abs(arrival - by) < ARRIVAL_TOLERANCE);
  }

  /** Whether a straight way that is clear leads within `distance` metres of a drop or deep water. */
  passesEdge(from: Vector3Like, to: Vector3Like, distance: number): boolean {
    const { map, maxSlope, maxStep, near } = this;
    const length = flatDistance(to, from);
    let { y } = from;
    for (let metres = 0; metres <= length; metres++) {
      const x = lerp(from.x, to.x, metres / (length || 1));
      const z = lerp(from.z, to.z, metres / (length || 1));
      near.gather(x - distance, z - distance, x + distance, z + distance);
      y = near.surfaceHeight(x, z, y);
      if (isAtEdge(map, near, { footing: distance, maxSlope, maxStep }, x, y, z)) return true;
    }
    return false;
  }

  /**
   * Whether the body gets from a to b by steering straight at it, sliding along walls. There need be no nodes on the way,
   * as beside a wall.
   */
  squeezes({ x: ax, y: ay, z: az }: Vector3Like, { x: bx, z: bz }: Vector3Like): boolean {
    const { cell, tight } = this;
    tight.gather(
      Math.min(ax, bx) - cell,
      Math.min(az, bz) - cell,
      Math.max(ax, bx) + cell,
      Math.max(az, bz) + cell,
    );
    return squeezesThrough(tight, this, ax, az, bx, bz, ay);
  }

  /** Writes a node's outgoing edges into `out` and returns it. */
  neighbors(k: number, out = new NavEdgeList()): NavEdgeList {
    return this.edges.from(k, out);
  }

  /** Whether the node's edges are cached. If not, `explore` computes them incrementally. */
  isExplored(k: number): boolean {
    return this.edges.isCached(k);
  }

  /** Does one slice of work; returns whether the node's edges are now cached. */
  explore(k: number): boolean {
    return this.edges.explore(k);
  }

  /** Invalidates the edges in an area where static geometry was added, moved or removed. */
  groundChanged(minX: number, minZ: number, maxX: number, maxZ: number): void {
    this.edges.invalidate(minX, minZ, maxX, maxZ);
    this.gaps.groundChanged(minX, minZ, maxX, maxZ);
  }

  /**
   * The nearest open point within `maxR` metres at about the height y, on a node that `accept` doesn't reject. Cached
   * without `accept`; returns a copy.
   */
  nearestOpen(
    x: number,
    z: number,
    maxR = 16,
    y = this.map.heightAt(x, z),
    accept?: (k: number) => boolean,
  ): NavPoint | undefined {
    if (accept) return this.searchOpen(x, z, maxR, y, accept);
    const key = `${Math.round(x * 1000)},${Math.round(z * 1000)},${Math.round(y * 1000)},${maxR}`;
    let point = this.openCache.get(key);
    if (!point && !this.openCache.has(key)) {
      point = this.searchOpen(x, z, maxR, y);
      if (this.openCache.size >= MAX_OPEN_CACHE_SIZE) this.openCache.clear();
      this.openCache.set(key, point);
    }
    return point && { ...point };
  }

  /**
   * The point itself if it is open, else the centre of the nearest open cell. Vertical distance counts double. Nodes
   * that `accept` rejects are skipped.
   */
  searchOpen(
    x: number,
    z: number,
    maxR: number,
    y: number,
    accept?: (k: number) => boolean,
  ): NavPoint | undefined {
    const here = this.nodeAt(x, z, y);
    if (here >= 0 && (!accept || accept(here)))
      return { x, y: this.surfaceHeight(x, z, this.ground[here] ?? 0), z, k: here };

    const reach = Math.ceil(maxR / this.cell);
    const column = Math.floor((x - this.x0) / this.cell);
    const row = Math.floor((z - this.z0) / this.cell);
    let best = -1;
    let bestScore = Infinity;
    for (let j = Math.max(0, row - reach); j <= Math.min(this.h - 1, row + reach); j++) {
      for (let i = Math.max(0, column - reach); i <= Math.min(this.w - 1, column + reach); i++) {
        for (let k = j * this.w + i; k >= 0; k = this.above(k)) {
          const heightDiff = Math.abs((this.ground[k] ?? 0) - y);
          if (this.blocked[k] || heightDiff > this.maxStep) continue;
          const distance = Math.hypot(this.cx(k) - x, this.cz(k) - z);
          const score = distance + 2 * heightDiff;
          if (distance > maxR || score >= bestScore || (accept && !accept(k))) continue;
          best = k;
          bestScore = score;
        }
      }
    }
    return best < 0 ? undefined : this.point(best);
  }

  /** A view of the grid for a character (or none), in which doors that it may not open block paths. */
  forActor(actor?: Actor): NavGrid {
    const doors = this.map.doorSystem as DoorViews | undefined;
    return doors?.navigationView(this, actor) ?? this;
  }
}
