import type { Actor } from '../world.ts';
import type { NavGrid } from './navGrid.ts';
import { PathSearch } from './pathSearch.ts';
import { straightenRoute, type Waypoint } from './straightenRoute.ts';

export interface PathSettings {
  /** Milliseconds of work an `update`. */
  readonly budgetMs: number;
  /** A search gives up after so many nodes; a whole city has fewer. */
  readonly maxExpand: number;
  /** 1 finds the shortest routes; more finds routes up to that much longer, sooner. */
  readonly weight: number;
}

/** Receives the waypoints, the last one the goal's open point; nothing when no route was found. */
export type PathAnswer = (waypoints: Waypoint[] | undefined) => void;

export interface PathOptions {
  /** The heights of start and goal; those of the ground when missing. */
  readonly fromY?: number;
  readonly toY?: number;
  /** Who walks: it decides which doors are open to the route. */
  readonly actor?: Actor;
}

export interface PathRequest extends PathOptions {
  readonly sx: number;
  readonly sz: number;
  readonly gx: number;
  readonly gz: number;
  readonly done: PathAnswer;
  cancelled: boolean;
  /** The request will not be answered. */
  cancel(): void;
}

interface RouteInWork {
  readonly request: PathRequest;
  readonly nav: NavGrid;
  readonly work: Generator<void, Waypoint[] | undefined>;
}

/** Open ground is looked for so far around the start and the goal, in metres. */
const START_REACH = 6;
const GOAL_REACH = 16;
/** Work pauses when so much of the time is used up, less some milliseconds: what was begun has to end within it. */
const FULL = 0.95;
const RESERVE = 0.1;

/**
 * Finds walking routes for many, one after the other in the order they asked, and spends a fixed time on it each
 * step of the world.
 */
export class PathService {
  readonly baseNav: NavGrid;
  readonly budgetMs: number;
  readonly maxExpand: number;
  readonly weight: number;
  /** Requests answered or dropped after their turn came, searches without a route, and nodes searched. */
  readonly stats = { searches: 0, failed: 0, expanded: 0 };
  readonly #search: PathSearch;
  #queue: PathRequest[] = [];
  #current: RouteInWork | undefined;

  constructor(nav: NavGrid, { budgetMs = 2.5, maxExpand = 250_000, weight = 1 }: Partial<PathSettings> = {}) {
    this.baseNav = nav;
    this.budgetMs = budgetMs;
    this.maxExpand = maxExpand;
    this.weight = weight;
    this.#search = new PathSearch(nav.nodeCount);
  }

  /** The grid as the one sees it whose route is being searched. */
  get nav(): NavGrid {
    return this.#current?.nav ?? this.baseNav;
  }

  get pending(): number {
    return this.#queue.length + (this.#current ? 1 : 0);
  }

  /** Asks for a route. `done` is called once, during a later `update`. */
  request(
    sx: number,
    sz: number,
    gx: number,
    gz: number,
    done: PathAnswer,
    options: PathOptions = {},
  ): PathRequest {
    const request: PathRequest = {
      ...{ ...options, sx, sz, gx, gz, done },
      cancelled: false,
      cancel() {
        this.cancelled = true;
      },
    };
    this.#queue.push(request);
    return request;
  }

  /** Searches until the time is up or nobody waits any more. */
  update(): void {
    const deadline = performance.now() + this.budgetMs * FULL - RESERVE;
    do {
      this.#current ??= this.#next();
      if (!this.#current) return;
      const { request, work } = this.#current;
      const { done, value } = work.next();
      if (done) {
        this.#current = undefined;
        this.stats.searches++;
        if (!request.cancelled) request.done(value);
      }
    } while (performance.now() < deadline);
  }

  /** Drops every request; none of them is answered. */
  clear(): void {
    for (const request of this.#queue) request.cancel();
    this.#current?.request.cancel();
    this.#queue = [];
    this.#current = undefined;
  }

  #next(): RouteInWork | undefined {
    for (let request = this.#queue.shift(); request; request = this.#queue.shift()) {
      if (request.cancelled) continue;
      const nav = this.baseNav.forActor(request.actor);
      return { request, nav, work: this.#route(nav, request) };
    }
    return undefined;
  }

  *#route(nav: NavGrid, request: PathRequest): Generator<void, Waypoint[] | undefined> {
    const { sx, sz, gx, gz, fromY, toY } = request;
    const start = nav.nearestOpen(sx, sz, START_REACH, fromY);
    const goal = start && nav.nearestOpen(gx, gz, GOAL_REACH, toY);
    if (!start || !goal) return undefined;
    const end = { x: goal.x, y: goal.y, z: goal.z };
    if (start.k === goal.k || nav.clear(start.x, start.z, goal.x, goal.z, start.y, goal.y)) return [end];

    yield;
    const chain = yield* this.#search.find(nav, start, goal, this.weight, this.maxExpand);
    this.stats.expanded += this.#search.expanded;
    if (!chain) {
      this.stats.failed++;
      return undefined;
    }
    const points: Waypoint[] = chain.map((k) => nav.point(k));
    points[points.length - 1] = end;
    // The first leg starts where the walker really stands.
    if (nav.walkable(sx, sz, fromY)) points[0] = { x: sx, y: nav.ground[start.k] ?? 0, z: sz };
    return yield* straightenRoute(nav, points);
  }
}
