import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { Waypoint } from '#simulation/navigation/straightenRoute.ts';
import type { Controller } from '../controller.ts';
import type { World } from '../world.ts';

/** Metres: so near to a point it is reached. */
const REACHED = 0.6;
/** Metres that count as getting somewhere. */
const STRIDE = 0.5;
/** Seconds without getting anywhere until somebody looks for another way. */
const PATIENCE = 2;

const next = new V();

/** Leads somebody from one of the map's spots to another, for as long as the world goes on. */
export class Wanderer implements Controller {
  readonly c: Character;
  /** How many spots they came to. */
  arrivals = 0;
  readonly #world: World;
  readonly #random: () => number;
  #route: readonly Waypoint[] | undefined;
  #at = 0;
  #isAsking = false;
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
      this.#ask();
      return;
    }
    const distance = Math.hypot(point.x - c.pos.x, point.z - c.pos.z);
    if (distance < REACHED) {
      this.#at++;
      this.#closest = Infinity;
      if (this.#at === this.#route?.length) this.arrivals++;
      return;
    }
    this.#stuck += dt;
    if (distance < this.#closest - STRIDE) {
      this.#closest = distance;
      this.#stuck = 0;
    }
    if (this.#stuck > PATIENCE) this.#route = undefined;
    if (!this.#world.doors.preparePassage(c, next.copy(point as V))) return;
    c.yaw = Math.atan2(c.pos.x - point.x, c.pos.z - point.z);
    c.input.moveY = 1;
  }

  #ask(): void {
    if (this.#isAsking) return;
    const { map, paths } = this.#world;
    const { pos } = this.c;
    const goal = map.interest[Math.floor(this.#random() * map.interest.length)] ?? pos;
    this.#isAsking = true;
    const go = (route?: readonly Waypoint[]): void => {
      this.#isAsking = false;
      this.#route = route;
      this.#at = 0;
      this.#stuck = 0;
      this.#closest = Infinity;
    };
    paths.request(pos.x, pos.z, goal.x, goal.z, go, { fromY: pos.y, toY: goal.y, actor: this.c });
  }
}
