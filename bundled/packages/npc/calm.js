// Behaviours of NPCs that don't fight.
import { flatDistance, yawFromDir } from '../../js/sdk/index.js';
import { between, standStill } from './common.js';

/** Radians by which a flight may deviate from straight away. */
const FLEE_SPREAD = 0.6;
/** Metres: the search radius for open ground, the flight without any, and the arrival distance. */
const FLEE = { search: 12, fallback: 10, arrive: 2 };
/** Whoever can't get to its post, because a vehicle is parked there, tries again after `retrySeconds`. */
const POST = { radiusMetres: 1.2, retrySeconds: 10 };

/** A pose must not outlast its behaviour, for example into a task or another role. */
function clearPose({ c }) {
  c.activity = undefined;
}

function fleePoint({ c: { pos }, fearFrom, profile }, world) {
  const length = flatDistance(pos, fearFrom) || 1;
  const dx = (pos.x - fearFrom.x) / length;
  const dz = (pos.z - fearFrom.z) / length;
  const angle = between(world, [-FLEE_SPREAD, FLEE_SPREAD]);
  const distance = between(world, profile.fleeDistance);
  const x = pos.x + (dx * Math.cos(angle) - dz * Math.sin(angle)) * distance;
  const z = pos.z + (dx * Math.sin(angle) + dz * Math.cos(angle)) * distance;
  // From upstairs or a hill, the refuge may be on other ground.
  const open = world.nav.nearestOpen(x, z, FLEE.search, pos.y) ?? world.nav.nearestOpen(x, z, FLEE.search);
  return open ?? { x: pos.x + dx * FLEE.fallback, y: pos.y, z: pos.z + dz * FLEE.fallback };
}

/** @type {import('../../js/sdk/index.js').NpcBehavior[]} */
export const CALM_BEHAVIORS = [
  {
    id: 'npc.flee',
    score: (ai) => (ai.fear > 0 && ai.fearFrom && !ai.safe ? 100 : 0),
    run(ai, _dt, { world }) {
      const { c, navi } = ai;
      const isNewFlight = !ai.fleeTo || ai.fleeFrom !== ai.fearFrom;
      ai.atPost = false;
      c.activity = undefined;
      if (isNewFlight) {
        ai.fleeTo = fleePoint(ai, world);
        ai.fleeFrom = ai.fearFrom;
        navi.stop();
      }
      const { x, y, z } = ai.fleeTo;
      // Until the new route is planned, the navigator still describes the previous one.
      const isRouteOver = !isNewFlight && navi.isRouteOver;
      ai.safe = flatDistance(c.pos, ai.fleeTo) < FLEE.arrive || isRouteOver;
      if (ai.safe) navi.stop();
      else ai.moveToward(x, z, { sprint: true, repath: 3, y });
      return true;
    },
  },
  {
    id: 'npc.cower',
    exit: clearPose,
    score: (ai) => (ai.fear > 0 ? 90 : 0),
    run({ c }) {
      standStill(c);
      c.activity = 'cower';
      return true;
    },
  },
  {
    id: 'npc.wander',
    score: () => 1,
    run(ai, dt) {
      ai.c.activity = undefined;
      ai.strollAround(dt);
      return true;
    },
  },
  {
    id: 'npc.hold-post',
    enter(ai) {
      ai.pause = 0;
    },
    exit: clearPose,
    score: () => 2,
    run(ai, dt) {
      const { c } = ai;
      const { pos } = c;
      ai.post ??= { x: pos.x, y: pos.y, z: pos.z };
      const { x, y = pos.y, z, heading } = ai.post;
      ai.atPost = Math.hypot(x - pos.x, y - pos.y, z - pos.z) <= POST.radiusMetres;
      c.activity = ai.atPost ? 'look' : undefined;
      if (!ai.atPost) {
        ai.pause -= dt;
        if (ai.pause <= 0) ai.moveToward(x, z, { speed: 0.6, y, repath: 1 });
        // Without a route, it goes on as soon as a door opens.
        if (ai.navi.failed && ai.navi.route.length > 0) {
          ai.navi.reset();
          ai.pause = POST.retrySeconds;
        }
        return true;
      }
      ai.navi.stop();
      if (Number.isFinite(heading)) c.yaw = yawFromDir(Math.sin(heading), Math.cos(heading));
      return true;
    },
  },
  {
    id: 'npc.surrender',
    exit: clearPose,
    score: (ai) => (ai.fear > 0 ? 100 : 0),
    run(ai) {
      const { c, fearFrom } = ai;
      ai.navi.stop();
      ai.atPost = false;
      standStill(c);
      if (fearFrom) c.yaw = yawFromDir(fearFrom.x - c.pos.x, fearFrom.z - c.pos.z);
      c.activity = 'hands';
      return true;
    },
  },
];
