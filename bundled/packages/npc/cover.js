import { flatDistance, V } from '../../js/sdk/index.js';
import { fireAtTarget, standStill, threatOf, underFire } from './common.js';

const PROBES = 18;
/** Close to the golden angle, which spreads the probes evenly. */
const PROBE_STEP_RADIANS = 2.4;
const PROBE_RINGS = 4;
/** Metres: the innermost ring, the search radius for open ground, and the eye height tested for concealment. */
const PROBE = { nearest: 3, snap: 2, eyeHeight: 1.4 };
const AREA_HEIGHT_METRES = 2.5;
const ARRIVE_METRES = 1.1;
/** An NPC in cover that is jostled less than this far stays where it is. */
const LEAVE_METRES = 2.5;
const RECHOOSE_SECONDS = 2.5;

const eye = new V();

const isInArea = (spot, area) =>
  !area ||
  (flatDistance(spot, area.center) <= area.radius && Math.abs(spot.y - area.center.y) <= AREA_HEIGHT_METRES);

/** Returns the best spot around the NPC: hidden from the threat, uncrowded, near, and towards the mode's goal. */
function chooseCover(ai, world, threat, area) {
  const { c, profile } = ai;
  const { pos } = c;
  const goal = ai.coverGoal?.();
  const reach = PROBE.nearest + profile.coverRadius + PROBE.snap + profile.spacing;
  const teammates = world.near(pos, reach, (other) => other !== c && other.team === c.team);
  let best;
  let bestValue = -Infinity;
  for (let probe = 0; probe < PROBES; probe++) {
    const angle = probe * PROBE_STEP_RADIANS + ai.variation;
    const radius = PROBE.nearest + ((probe % PROBE_RINGS) * profile.coverRadius) / PROBE_RINGS;
    const x = pos.x + Math.cos(angle) * radius;
    const z = pos.z + Math.sin(angle) * radius;
    const spot = world.nav.nearestOpen(x, z, PROBE.snap, pos.y);
    if (!spot || !isInArea(spot, area) || !world.nav.clear(pos.x, pos.z, spot.x, spot.z, pos.y, spot.y))
      continue;

    eye.set(spot.x, world.groundHeight(spot.x, spot.z, pos.y) + PROBE.eyeHeight, spot.z);
    const isHidden = !world.lineOfSight(threat, eye);
    const crowding = teammates.filter((other) => flatDistance(other.pos, spot) <= profile.spacing).length;
    const progress = goal ? flatDistance(pos, goal) - flatDistance(spot, goal) : 0;
    const value =
      (isHidden ? 30 + 2 * progress : 0.5 * progress) - 10 * crowding - 0.5 * flatDistance(pos, spot);
    if (value <= bestValue) continue;
    best = spot;
    bestValue = value;
  }
  return best;
}

/** @type {import('../../js/sdk/index.js').NpcBehavior} */
export const takeCover = {
  id: 'npc.take-cover',
  score: () => 100,
  prepare: (ai, { world }) => underFire(ai, world) && threatOf(ai) !== undefined,
  enter(ai) {
    ai.coverT = 0;
  },
  run(ai, dt, { world }) {
    const { c, navi } = ai;
    const threat = threatOf(ai);
    if (!threat || !underFire(ai, world)) return false;
    const area = ai.coverArea?.();
    ai.coverT -= dt;
    // A search that found nothing also waits for the timer: its probes are too costly for every step.
    if (ai.coverT <= 0 || (ai.cover && (navi.failed || !isInArea(ai.cover, area)))) {
      ai.cover = chooseCover(ai, world, threat, area);
      ai.coverT = RECHOOSE_SECONDS;
      ai.inCover = false;
      navi.stop();
      navi.failed = false;
    }
    const { cover } = ai;
    ai.inCover = !cover || flatDistance(c.pos, cover) <= (ai.inCover ? LEAVE_METRES : ARRIVE_METRES);
    if (!ai.inCover) {
      ai.moveToward(cover.x, cover.z, { sprint: true, repath: 2, y: cover.y });
      return true;
    }
    standStill(c);
    ai.face(threat);
    c.input.lean = Math.sin(2 * world.time + ai.variation) > 0.2 ? ai.side : 0;
    if (ai.target) fireAtTarget(ai, dt);
    return true;
  },
  exit(ai) {
    ai.cover = undefined;
  },
};
