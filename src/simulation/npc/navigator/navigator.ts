import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { NavGrid } from '../../navigation/navGrid.ts';
import type { Navigation, PathRequest } from '../../navigation/pathService.ts';
import { isShortcut, type Waypoint } from '../../navigation/smoothPath.ts';
import type { Actor } from '../../world.ts';
import type { NpcWorld } from '../ai/npcWorld.ts';
import { type Sidestep, stepAround, stepBackFrom } from './sidestep.ts';

/** A waypoint is reached within this radius and height, in metres. Tight, so that no corner is cut over a drop. */
const ARRIVE = { radius: 0.2, height: 0.4 };
/** In seconds. */
const CHECK_EVERY = 0.5;
const RETRY_AFTER = 0.8;
/** A goal that moves this far is planned for at once, in metres. */
const GOAL_JUMP = { distance: 25, height: 1 };
/** A nearer shift is ignored up to this fraction of the distance to the goal. */
const DRIFT_FRACTION = 0.15;
/** Metres covered in a window of seconds: less than `stalled` is a failure, more than `good` earns one back. */
const PROGRESS = { window: 1.5, stalled: 0.5, good: 2 };
/** Nobody climbs this far on the spot, in metres. */
const FLOOR_HEIGHT = 1;
const MAX_FAILED_SEARCHES = 2;
const MAX_STALLS = 4;
/** Metres by which the way via a waypoint may be longer than a step that counts as crossing it. */
const CROSSING_SLACK = 0.05;

interface NavigatorOptions {
  readonly actor?: Actor;
  readonly arrive?: typeof ARRIVE;
}

/**
 * Follows routes for one character or vehicle, without moving it. On every step its owner names the goal with `goTo`
 * and heads for the point that `steer` returns.
 */
export class Navigator {
  readonly world: NpcWorld;
  readonly c: Pick<Actor, 'pos'>;
  /** Whose door permissions apply; a vehicle has none. */
  readonly #actor: Actor | undefined;
  /** Replace it after `stop`, when the walker's body changes. */
  navigation: Navigation;
  goal: Waypoint | undefined;
  /** Whether a search is pending. */
  waiting = false;
  /** Failed searches and stalls; `failed` tells the owner to give up this goal. */
  failures = 0;
  failed = false;

  readonly #arrive: typeof ARRIVE;
  #path: readonly Waypoint[] | undefined;
  #index = 0;
  #request: PathRequest | undefined;
  #sincePlan = Infinity;
  #untilCheck: number;
  /** Whether the straight way to the goal was clear at the last check, while there is no route. */
  #isDirect = false;
  #doorRevision: number;
  readonly #progress = { t: 0, x: 0, z: 0 };
  /** The position at the previous `steer`. */
  readonly #previous = new V();
  #sidestep: Sidestep | undefined;

  constructor(
    world: NpcWorld,
    walker: Pick<Actor, 'pos'>,
    navigation: Navigation,
    { actor, arrive = ARRIVE }: NavigatorOptions,
  ) {
    this.world = world;
    this.c = walker;
    this.#actor = actor;
    this.navigation = navigation;
    this.#arrive = arrive;
    this.#untilCheck = world.random() * CHECK_EVERY;
    this.#doorRevision = world.doors.revision;
  }

  get navGrid(): NavGrid {
    return this.navigation.nav;
  }

  /** The grid as this walker sees it: doors that it may not open are walls. */
  get nav(): NavGrid {
    return this.navGrid.forActor(this.#actor);
  }

  get distance(): number {
    return this.goal ? this.c.pos.distanceTo(this.goal) : 0;
  }

  /**
   * Whether no route leads closer to the goal, because none was found or the last one has ended short of it. A walker who
   * was pushed off its goal can still go back.
   */
  get isRouteOver(): boolean {
    const { c, failed, failures, goal, nav, waiting } = this;
    if (failed) return true;
    const hasNoRoute = !this.#path && !waiting && failures === 0;
    return goal !== undefined && hasNoRoute && !this.#isAt(goal) && !isShortcut(nav, c.pos, goal);
  }

  /** The waypoints ahead. */
  get route(): Waypoint[] {
    return this.#path?.slice(this.#index) ?? [];
  }

  /** Sets the goal. A goal that drifts is planned for again only once it has moved `repath` metres. */
  goTo(x: number, z: number, options: { readonly repath?: number; readonly y?: number } = {}): void {
    const { repath = 4, y = this.navGrid.map.heightAt(x, z) } = options;
    const { goal, c } = this;
    if (goal) {
      const moved = Math.hypot(goal.x - x, goal.y - y, goal.z - z);
      const allowed = Math.max(repath, DRIFT_FRACTION * Math.hypot(x - c.pos.x, z - c.pos.z));
      const hasJumped = moved > GOAL_JUMP.distance || Math.abs(goal.y - y) > GOAL_JUMP.height;
      if (!hasJumped && !(moved > allowed && this.#sincePlan > RETRY_AFTER)) return;
    } else {
      this.#restartProgress();
      this.#previous.copy(c.pos);
    }
    this.goal = { x, y, z };
    this.#sidestep = undefined;
    this.failures = 0;
    this.plan();
  }

  plan(): void {
    const { goal, c } = this;
    if (!goal) return;
    this.#cancelRequest();
    this.#sincePlan = 0;
    this.failed = false;
    this.#isDirect = isShortcut(this.nav, c.pos, goal);
    if (this.#isDirect) {
      this.#follow([goal]);
      return;
    }
    this.waiting = true;
    const onRoute = (route: Waypoint[] | undefined): void => {
      this.#cancelRequest();
      this.#follow(route);
      if (!route) this.failed = ++this.failures >= MAX_FAILED_SEARCHES;
    };
    const { x, y, z } = c.pos;
    this.#request = this.navigation.paths.request(x, z, goal.x, goal.z, onRoute, {
      fromY: y,
      toY: goal.y,
      actor: this.#actor,
    });
  }

  /** The point to head for in this step; undefined on arrival, while waiting for a route or a door, or after failing. */
  steer(dt: number): Waypoint | undefined {
    const point = this.#nextPoint(dt);
    this.#previous.copy(this.c.pos);
    return point;
  }

  #nextPoint(dt: number): Waypoint | undefined {
    const { goal } = this;
    const { doors } = this.world;
    this.#sincePlan += dt;
    if (!goal) return undefined;
    if (this.#doorRevision !== doors.revision) {
      this.#doorRevision = doors.revision;
      this.failures = 0;
      this.plan();
      const doorway = this.#actor && doors.doorwayBlockedBy(this.#actor);
      if (doorway) this.#sidestep = stepBackFrom(doorway, this.c.pos);
    }
    if (this.#sidestep) {
      const { point } = this.#sidestep;
      this.#sidestep.seconds -= dt;
      // On stairs, the point is above or below the step on which the walker arrives.
      if (this.#sidestep.seconds > 0 && !this.#isAt({ ...point, y: this.c.pos.y })) return point;
      this.#sidestep = undefined;
      this.#restartProgress();
      this.plan();
    }
    if (this.waiting || !this.#path) return this.#steerWithoutRoute(goal, dt);

    while (this.#isAt(this.#path[this.#index])) this.#index++;
    const next = this.#path[this.#index];
    if (!next) {
      this.#path = undefined;
      this.failures = 0;
      return undefined;
    }
    if (this.#isOnOtherFloor(next)) {
      if (this.#sincePlan > RETRY_AFTER) this.plan();
      else this.#checkProgress(next, dt);
      return undefined;
    }
    if (this.#actor && !doors.preparePassage(this.#actor, next)) return undefined;
    if (this.#isCheckDue(dt)) this.#checkWay(next, this.#path[this.#index + 1]);
    this.#checkProgress(next, dt);
    return this.#path?.[this.#index] ?? next;
  }

  /** Clears the goal and the route, but not the failure count. */
  stop(): void {
    this.#cancelRequest();
    this.goal = undefined;
    this.#path = undefined;
    this.#sidestep = undefined;
  }

  /** Stops, and clears the failure count too. */
  reset(): void {
    this.stop();
    this.failures = 0;
    this.failed = false;
  }

  /** Retries a failed search once, and meanwhile heads straight for a goal in plain reach. */
  #steerWithoutRoute(goal: Waypoint, dt: number): Waypoint | undefined {
    if (this.failed) return undefined;
    if (!this.waiting && this.failures > 0 && this.#sincePlan >= RETRY_AFTER) this.plan();
    else if (this.#isCheckDue(dt)) this.#isDirect = isShortcut(this.nav, this.c.pos, goal);
    return this.#isDirect && !this.#isAt(goal) ? goal : undefined;
  }

  /** Skips a corner that is no longer needed, or plans again if the way ahead is blocked. */
  #checkWay(next: Waypoint, after: Waypoint | undefined): void {
    const { nav } = this;
    const { x, y, z } = this.c.pos;
    const isInDoorway = nav.doorways.has(
      nav.passableNode(Math.max(0, nav.index(next.x, next.z)), next.y, nav.maxStep),
    );
    // A doorway is narrower than a straight walk allows, and its waypoints must all be visited.
    if (isInDoorway) return;
    if (after && isShortcut(nav, this.c.pos, after)) this.#index++;
    else if (
      this.#sincePlan > PROGRESS.window &&
      nav.walkable(x, z, y) &&
      !nav.clear(x, z, next.x, next.z, y, next.y)
    )
      this.plan();
  }

  #checkProgress(next: Waypoint, dt: number): void {
    const progress = this.#progress;
    progress.t += dt;
    if (progress.t <= PROGRESS.window) return;
    const moved = flatDistance(progress, this.c.pos);
    this.#restartProgress();
    if (moved > PROGRESS.good) this.failures = Math.max(0, this.failures - 1);
    if (moved >= PROGRESS.stalled) return;
    this.failed = ++this.failures >= MAX_STALLS;
    if (this.failed) return;
    this.#sidestep = stepAround(this.nav, this.c.pos, next, this.failures, this.world.random);
    if (!this.#sidestep) this.plan();
  }

  #isAt(point: Waypoint | undefined): boolean {
    const { pos } = this.c;
    const { radius, height } = this.#arrive;
    if (!point || Math.abs(point.y - pos.y) >= height) return false;
    const distance = flatDistance(point, pos);
    // A long step may carry the walker right across the point. Turning back for it would repeat for ever.
    const detour = flatDistance(this.#previous, point) + distance - flatDistance(this.#previous, pos);
    return distance < radius || detour < CROSSING_SLACK;
  }

  /** Whether the point is right above or below the walker, who fell off the route or started beside it. */
  #isOnOtherFloor(point: Waypoint): boolean {
    const { pos } = this.c;
    return Math.abs(point.y - pos.y) > FLOOR_HEIGHT && flatDistance(point, pos) < this.#arrive.radius;
  }

  #isCheckDue(dt: number): boolean {
    this.#untilCheck -= dt;
    if (this.#untilCheck > 0) return false;
    this.#untilCheck = CHECK_EVERY;
    return true;
  }

  #follow(path: readonly Waypoint[] | undefined): void {
    this.#path = path;
    this.#index = 0;
  }

  #restartProgress(): void {
    Object.assign(this.#progress, { t: 0, x: this.c.pos.x, z: this.c.pos.z });
  }

  #cancelRequest(): void {
    this.#request?.cancel();
    this.#request = undefined;
    this.waiting = false;
  }
}
