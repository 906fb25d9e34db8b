/** Metres from its middle, over the ground and up or down, within which people hold a place. */
const REACH = 16;
const HEIGHT = 8;
/** Seconds in which one person alone takes a place that nobody holds. */
const TAKING = 12;
/** More people than that aren't any faster. */
const MOST_HANDS = 3;

/** A place of the map that two sides fight for. It has to be let go by one before another can take it. */
export class Place {
  constructor({ id, label, pos }) {
    this.id = id;
    this.label = label;
    this.pos = pos;
    /** The side that holds it. */
    this.owner = undefined;
    /** The side that has a hand on it, and how firmly: 0 to 1. */
    this.side = undefined;
    this.grip = 0;
  }

  reaches({ x, y, z }) {
    const { pos } = this;
    return Math.hypot(x - pos.x, z - pos.z) < REACH && Math.abs(y - pos.y) < HEIGHT;
  }

  /** Lets the people of each side pull at it for `dt` seconds. Answers what became of it: "taken", "lost" or nothing. */
  update(dt, crowds) {
    const [[strongest, most] = [], [, second = 0] = []] = [...crowds].sort(([, a], [, b]) => b - a);
    const hands = Math.min((most ?? 0) - second, MOST_HANDS);
    if (hands > 0) return this.#pull(strongest, (hands * dt) / TAKING);
    // While nobody is there, it goes back to how it was.
    if (!most && this.side) return this.#pull(this.owner, dt / TAKING);
    return undefined;
  }

  #pull(side, strength) {
    if (this.side === undefined || this.side === side) {
      this.side = side;
      this.grip = Math.min(1, this.grip + strength);
      if (this.grip < 1 || this.owner === side) return undefined;
      this.owner = side;
      return 'taken';
    }
    this.grip -= strength;
    if (this.grip > 0) return undefined;
    const isLost = this.owner !== undefined;
    this.side = undefined;
    this.owner = undefined;
    this.grip = 0;
    return isLost ? 'lost' : undefined;
  }
}
