/** Capture zone around the site's centre, in metres: horizontal radius and vertical tolerance. */
const CAPTURE_RADIUS = 16;
const CAPTURE_HEIGHT = 8;
/** Time for one character alone to capture a neutral point. */
const CAPTURE_SECONDS = 12;
/** More characters than this don't capture any faster. */
const MAX_CAPTURERS = 3;

/** The HUD marks the first place with an A. */
export const placeLetter = (index) => String.fromCharCode('A'.charCodeAt(0) + index);

/** A site that two sides fight for. It must be neutralized before the other side can capture it. */
export class CapturePoint {
  /** The map may give the site no name. */
  constructor(site, index) {
    const letter = placeLetter(index);
    const { id = letter, label = site.id ?? `Place ${letter}`, pos } = site;
    this.id = id;
    this.label = label;
    this.pos = pos;
    /** The side that owns it. */
    this.owner = undefined;
    /** The side that is capturing or holding it, and its progress from 0 to 1. */
    this.side = undefined;
    this.progress = 0;
  }

  /** Whether a side has it whole, with nothing left to capture. */
  isHeldBy(side) {
    return this.owner === side && this.progress === 1;
  }

  contains({ x, y, z }) {
    const { pos } = this;
    return Math.hypot(x - pos.x, z - pos.z) < CAPTURE_RADIUS && Math.abs(y - pos.y) < CAPTURE_HEIGHT;
  }

  /** Advances the capture by `dt` seconds, given each side's head count. Returns whether a side has taken it. */
  update(dt, headCounts) {
    const [[strongest, most] = [], [, second = 0] = []] = [...headCounts].sort(([, a], [, b]) => b - a);
    const capturers = Math.min((most ?? 0) - second, MAX_CAPTURERS);
    if (capturers > 0) return this.#advance(strongest, (capturers * dt) / CAPTURE_SECONDS);
    // While the zone is empty, progress reverts to the owner, or to neutral.
    if (!most && this.side) return this.#advance(this.owner, dt / CAPTURE_SECONDS);
    return false;
  }

  #advance(side, amount) {
    if (this.side === undefined || this.side === side) {
      this.side = side;
      this.progress = Math.min(1, this.progress + amount);
      if (this.progress < 1 || this.owner === side) return false;
      this.owner = side;
      return true;
    }
    this.progress -= amount;
    if (this.progress > 0) return false;
    this.side = undefined;
    this.owner = undefined;
    this.progress = 0;
    return false;
  }
}
