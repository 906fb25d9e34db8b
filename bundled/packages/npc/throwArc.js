// Chooses the arc on which a grenade goes off at its target instead of rolling past it.
import { V } from '../../js/sdk/index.js';

/** A lobbed grenade lands this long before it goes off. */
const LANDING_SECONDS = 0.3;
/** The flattest throw: its speed in m/s and its shortest flight. */
const FLAT = { speed: 18, minSeconds: 0.65 };
/** The difference in flight time between the arcs that are tried. */
const ARC_STEP_SECONDS = 0.3;
const ARC_SEGMENTS = 10;
/** Metres that must be clear around the arc: the grenade has a size, and it leaves the hand beside the eyes. */
const MARGIN = 0.3;
/** m/s². */
const GRAVITY = 9.81;
/** On level ground, a grenade bounces and rolls on as far as it flew in this time. */
const ROLL_SECONDS = 0.15;
/** Metres: how far the landing may lie above or below the target, and the height at which obstacles are looked for. */
const ROLL_PATH = { maxRise: 0.5, height: 0.15 };

const eye = new V();
const direction = new V();
const UP = new V(0, 1, 0);

/**
 * Returns where a grenade that the character carries should land, and its flight time. A lob lands on the target just
 * before the fuse ends. Under a ceiling, the highest clear arc lands short and rolls the rest; if it can't roll, the throw
 * is flat and direct. Returns undefined if something is in the way of all of these.
 */
export function planThrow(c, { id, point: target }, world) {
  const { fuse } = c.inv.first((item) => item.id === id).def;
  const flat = Math.max(FLAT.minSeconds, c.pos.distanceTo(target) / FLAT.speed);
  const lob = fuse - LANDING_SECONDS;
  if (lob > flat && isArcClear(c, target, lob, world)) return { landing: target, seconds: lob };
  for (let seconds = lob - ARC_STEP_SECONDS; seconds >= FLAT.minSeconds; seconds -= ARC_STEP_SECONDS) {
    const landing = c.pos.clone().lerp(target, seconds / (seconds + ROLL_SECONDS));
    landing.y = world.groundHeight(landing.x, landing.z, target.y + ROLL_PATH.maxRise);
    if (canRoll(c, landing, target, world) && isArcClear(c, landing, seconds, world))
      return { landing, seconds };
  }
  return isArcClear(c, target, flat, world) ? { landing: target, seconds: flat } : undefined;
}

/** Whether the way is level and free of obstacles, and of teammates at whose feet the grenade would stop. */
function canRoll(c, landing, target, world) {
  if (Math.abs(landing.y - target.y) > ROLL_PATH.maxRise) return false;
  const middle = landing.clone().lerp(target, 0.5);
  if (world.near(middle, middle.distanceTo(target), (other) => other.team === c.team).length > 0)
    return false;
  const lift = new V(0, ROLL_PATH.height, 0);
  return isClear(landing.clone().add(lift), lift.add(target), world);
}

/** Tests the arc in straight segments, the last of which ends just above the ground. */
function isArcClear(c, landing, seconds, world) {
  const from = c.eyeWorld(eye).clone();
  const to = new V();
  for (let segment = 1; segment <= ARC_SEGMENTS; segment++) {
    const part = segment / ARC_SEGMENTS;
    to.lerpVectors(eye, landing, part).y += 0.5 * GRAVITY * seconds ** 2 * part * (1 - part);
    to.y = Math.max(to.y, landing.y + 2 * MARGIN);
    if (!isWideClear(from, to, world)) return false;
    from.copy(to);
  }
  return true;
}

/** Whether the way is clear, and also to its left and right, above and below. */
function isWideClear(from, to, world) {
  const aside = new V().subVectors(to, from).cross(UP).setLength(MARGIN);
  const above = new V().subVectors(to, from).cross(aside).setLength(MARGIN);
  return [new V(), aside, aside.clone().negate(), above, above.clone().negate()].every((margin) =>
    isClear(margin.clone().add(from), margin.clone().add(to), world),
  );
}

const isClear = (from, to, world) =>
  !world.blocked(from, direction.subVectors(to, from).normalize(), from.distanceTo(to));
