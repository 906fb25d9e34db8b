import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Waypoint } from '#simulation/navigation/smoothPath.ts';
import type { Controller } from '../step/controller.ts';
import type { World } from '../world.ts';

/** Distance in metres at which a waypoint is reached. */
const ARRIVAL_DISTANCE = 0.6;
/** Distance in metres that counts as progress. */
const MIN_PROGRESS = 0.5;
/** Time without progress before requesting a new path. */
const REPATH_SECONDS = 2;

const next = new V();

/** A test controller that walks a character between random spots of the map forever. */
export class Wanderer implements Controller {
  readonly c: Character;
  /** The number of destinations reached. */
  arrivals = 0;
  readonly #world: World;
  readonly #random: () => number;
  #route: readonly Waypoint[] | undefined;
  #at = 0;
  #isPathPending = false;
  #closest = Infinity;
  #stuck = 0;

  constructor(world: World, character: Character, seed: number) {
    this.#world = world;
    this.c = character;
    this.#random = mulberry32(seed);
  }

  update(dt: number): void {
    const { c } = this;
    c.input.moveY = 0;
    const point = this.#route?.[this.#at];
    if (!point) {
      this.#requestPath();
      return;
    }
    const distance = Math.hypot(point.x - c.pos.x, point.z - c.pos.z);
    if (distance < ARRIVAL_DISTANCE) {
      this.#at++;
      this.#closest = Infinity;
      if (this.#at === this.#route?.length) this.arrivals++;
      return;
    }
    this.#stuck += dt;
    if (distance < this.#closest - MIN_PROGRESS) {
      this.#closest = distance;
      this.#stuck = 0;
    }
    if (this.#stuck > REPATH_SECONDS) this.#route = undefined;
    if (!this.#world.doors.preparePassage(c, next.copy(point as V))) return;
    c.yaw = Math.atan2(c.pos.x - point.x, c.pos.z - point.z);
    c.input.moveY = 1;
  }

  #requestPath(): void {
    if (this.#isPathPending) return;
    const { map, paths } = this.#world;
    const { pos } = this.c;
    const goal = map.interest[Math.floor(this.#random() * map.interest.length)] ?? pos;
    this.#isPathPending = true;
    const go = (route?: readonly Waypoint[]): void => {
      this.#isPathPending = false;
      this.#route = route;
      this.#at = 0;
      this.#stuck = 0;
      this.#closest = Infinity;
    };
    paths.request(pos.x, pos.z, goal.x, goal.z, go, { fromY: pos.y, toY: goal.y, actor: this.c });
  }
}
