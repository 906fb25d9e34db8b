/** Capture zone around the site's centre, in metres: horizontal radius and vertical tolerance. */
const REACH = 16;
const HEIGHT = 8;
/** Time for one character alone to capture a neutral point. */
const TAKING = 12;
/** More characters than this don't capture any faster. */
const MOST_HANDS = 3;

/** A site that two sides fight for. It must be neutralized before the other side can capture it. */
export class Place {
  constructor({ id = '', label = '', pos }) {
    this.id = id;
    this.label = label;
    this.pos = pos;
    /** The side that owns it. */
    this.owner = undefined;
    /** The side that is capturing or holding it, and its progress from 0 to 1. */
    this.side = undefined;
    this.grip = 0;
  }

  reaches({ x, y, z }) {
    const { pos } = this;
    return Math.hypot(x - pos.x, z - pos.z) < REACH && Math.abs(y - pos.y) < HEIGHT;
  }

  /** Advances the capture by `dt` seconds, given each side's head count. Returns "taken", "lost" or undefined. */
  update(dt, crowds) {
    const [[strongest, most] = [], [, second = 0] = []] = [...crowds].sort(([, a], [, b]) => b - a);
    const hands = Math.min((most ?? 0) - second, MOST_HANDS);
    if (hands > 0) return this.#pull(strongest, (hands * dt) / TAKING);
    // While the zone is empty, progress reverts to the owner, or to neutral.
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
