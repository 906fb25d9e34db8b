import type { Actor } from '../world.ts';
import type { NavGrid, NavPoint } from './navGrid.ts';
import { goalBeside, isWayOut, type PathEnd, pointNear, startBeside, startPoint } from './pathEnds.ts';
import { NODES_PER_SLICE, PathSearch } from './pathSearch.ts';
import { isShortcut, smoothPath, type Waypoint } from './smoothPath.ts';

interface PathSettings {
  /** Milliseconds of work per 60th of a second of simulated time. */
  readonly budgetMs: number;
  /**
   * Replaces the time budget with a deterministic one: an `update` expands at most about this many nodes, however fast
   * the machine is. Other time-sliced work counts against it too.
   */
  readonly budgetNodes: number | undefined;
  /** A search fails after expanding this many nodes; a whole city has fewer. */
  readonly maxExpand: number;
  /** The heuristic's weight: 1 finds shortest paths; more is faster, with paths up to that factor longer. */
  readonly weight: number;
}

/** Receives the waypoints, ending at the open point nearest the goal; undefined if there is no path. */
type PathCallback = (waypoints: Waypoint[] | undefined) => void;

interface PathOptions {
  /** The heights of start and goal; default to the terrain height. */
  readonly fromY?: number;
  readonly toY?: number;
  /** The character whose door permissions apply. */
  readonly actor?: Actor;
}

export interface PathRequest extends PathOptions {
  readonly sx: number;
  readonly sz: number;
  readonly gx: number;
  readonly gz: number;
  readonly done: PathCallback;
  cancelled: boolean;
  /** The callback will not be called. */
  cancel(): void;
}

interface ActiveRequest {
  readonly request: PathRequest;
  readonly nav: NavGrid;
  readonly work: Generator<void, Waypoint[] | undefined>;
}

/** Search radii for open ground around the start and the goal, in metres. */
const START_SEARCH_RADIUS = 6;
const GOAL_SEARCH_RADIUS = 16;
/** Of the budget. Work stops when another slice as long as the longest so far might exceed it. */
const USABLE_FRACTION = 0.9;

const waypointAt = ({ x, y, z }: Waypoint): Waypoint => ({ x, y, z });

/** Whoever stands too near a wall for the grid walks to the start first, unless the way on is clear from there. */
function fromStart(nav: NavGrid, from: PathEnd, start: NavPoint, route: readonly Waypoint[]): Waypoint[] {
  const [first] = route;
  const isDirect = nav.walkable(from.x, from.z, from.y) || !first || isWayOut(nav, from, first);
  return (isDirect ? route : [start, ...route]).map(waypointAt);
}

/** How a kind of walker finds its way. The members may be replaced by better ones at any time. */
export interface Navigation {
  readonly nav: NavGrid;
  readonly paths: PathService;
}

/** A FIFO queue of path requests, time-sliced to a budget per step. */
export class PathService {
  readonly baseNav: NavGrid;
  readonly budgetMs: number;
  readonly budgetNodes: number | undefined;
  readonly maxExpand: number;
  readonly weight: number;
  /** Requests processed (even if cancelled meanwhile), searches without a path, and nodes expanded. */
  readonly stats = { searches: 0, failed: 0, expanded: 0 };
  readonly #search: PathSearch;
  #queue: PathRequest[] = [];
  #current: ActiveRequest | undefined;

  constructor(
    nav: NavGrid,
    { budgetMs = 2.5, budgetNodes, maxExpand = 250_000, weight = 1.25 }: Partial<PathSettings> = {},
  ) {
    this.baseNav = nav;
    this.budgetMs = budgetMs;
    this.budgetNodes = budgetNodes;
    this.maxExpand = maxExpand;
    this.weight = weight;
    this.#search = new PathSearch(nav.nodeCount);
  }

  /** The grid view of the request being processed. */
  get nav(): NavGrid {
    return this.#current?.nav ?? this.baseNav;
  }

  get pending(): number {
    return this.#queue.length + (this.#current ? 1 : 0);
  }

  /** Queues a path request. `done` is called once, during a later `update`. */
  request(
    sx: number,
    sz: number,
    gx: number,
    gz: number,
    done: PathCallback,
    options: PathOptions = {},
  ): PathRequest {
    const request: PathRequest = {
      ...options,
      sx,
      sz,
      gx,
      gz,
      done,
      cancelled: false,
      cancel() {
        this.cancelled = true;
      },
    };
    this.#queue.push(request);
    return request;
  }

  /**
   * Processes requests until the budget for a step of `dt` seconds is spent or the queue is empty. At low frame rates, a
   * fixed budget per step would leave NPCs waiting for their paths.
   */
  update(dt = 0): void {
    let now = performance.now();
    const deadline = now + this.budgetMs * Math.max(1, 60 * dt) * USABLE_FRACTION;
    let longestSlice = 0;
    let nodes = 0;
    do {
      this.#current ??= this.#next();
      if (!this.#current) return;
      const { request, work } = this.#current;
      const { done, value } = work.next();
      nodes += NODES_PER_SLICE;
      if (done) {
        this.#current = undefined;
        this.stats.searches++;
        if (!request.cancelled) request.done(value);
      }
      const end = performance.now();
      longestSlice = Math.max(longestSlice, end - now);
      now = end;
    } while (this.budgetNodes === undefined ? now + longestSlice < deadline : nodes < this.budgetNodes);
  }

  /** Cancels every request without calling its callback. */
  clear(): void {
    for (const request of this.#queue) request.cancel();
    this.#current?.request.cancel();
    this.#queue = [];
    this.#current = undefined;
  }

  #next(): ActiveRequest | undefined {
    for (let request = this.#queue.shift(); request; request = this.#queue.shift()) {
      if (request.cancelled) continue;
      const nav = this.baseNav.forActor(request.actor);
      return { request, nav, work: this.#findPath(nav, request) };
    }
    return undefined;
  }

  *#findNodes(nav: NavGrid, start: NavPoint, goal: NavPoint): Generator<void, number[] | undefined> {
    const nodes = yield* this.#search.find(nav, start, goal, this.weight, this.maxExpand);
    this.stats.expanded += this.#search.expanded;
    return nodes;
  }

  *#findPath(nav: NavGrid, request: PathRequest): Generator<void, Waypoint[] | undefined> {
    yield* nav.gaps.update();
    const { sx, sz, gx, gz, fromY, toY } = request;
    const from: PathEnd = { x: sx, z: sz, y: fromY, radius: Math.max(START_SEARCH_RADIUS, 2 * nav.cell) };
    const to: PathEnd = { x: gx, z: gz, y: toY, radius: Math.max(GOAL_SEARCH_RADIUS, 2 * nav.cell) };
    let start = startPoint(nav, from);
    let goal = start && pointNear(nav, to);
    if (!start || !goal) return undefined;
    // A point in an open cell may still be too near a wall to stand on.
    if (!nav.bodyFits(goal.x, goal.z, goal.y)) goal = nav.point(goal.k);
    if (start.k === goal.k || isShortcut(nav, start, goal)) return fromStart(nav, from, start, [goal]);

    yield;
    let nodes = yield* this.#findNodes(nav, start, goal);
    if (!nodes) {
      const [oldStart, oldGoal] = [start, goal];
      goal = yield* goalBeside(nav, goal, to, start);
      start = yield* startBeside(nav, start, from, goal);
      if (start.k === goal.k) return fromStart(nav, from, start, [goal]);
      if (start !== oldStart || goal !== oldGoal) nodes = yield* this.#findNodes(nav, start, goal);
    }
    if (!nodes) {
      this.stats.failed++;
      return undefined;
    }
    const points: Waypoint[] = nodes.map((k) => nav.point(k));
    points[points.length - 1] = waypointAt(goal);
    // The first segment starts at the requester's actual position.
    if (nav.walkable(sx, sz, fromY)) points[0] = { x: sx, y: nav.ground[start.k] ?? 0, z: sz };
    return fromStart(nav, from, start, yield* smoothPath(nav, points));
  }
}
