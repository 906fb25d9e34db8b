// Behaviours of NPCs that fight. Their scores form one ladder, in which other packages place their own.
import { flatDistance, V } from '../../js/sdk/index.js';
import { fireAtTarget } from './common.js';
import { takeCover } from './cover.js';
import { useGrenade } from './grenades.js';
import { awaitMedic, treatWounded } from './medics.js';

/** @typedef {import('../../js/sdk/index.js').NpcBehavior} NpcBehavior */

const FETCH_RADIUS_METRES = 12;
/** An enemy who is gone is looked for until `seconds` after the sighting, and a sound as long as it is remembered. */
const INVESTIGATE = { seconds: 4, commitSeconds: 1.5, arriveMetres: 5, turnRadiansPerSecond: 0.8 };
/** Prey that no route leads to is left alone for `giveUpSeconds`, or until a door moves. */
const HUNT = { rescanSeconds: 1.5, sprintMetres: 12, giveUpSeconds: 10 };
/**
 * Metres, for profiles without `followDistance` and `followLeash`. A follower who was farther away comes back to the
 * fraction `returned` of its leash.
 */
const FOLLOW = { distance: [3, 6], leash: 18, returned: 0.6 };
/** A leader farther above or below may be on another floor. Less than a riser, so that nobody waits on the stairs. */
const LEVEL_METRES = 0.1;
/** The fraction of full speed, and the metres that must be free behind the follower. */
const BACK_OFF = { speed: 0.5, room: 1.2 };

const eye = new V();

const hasLivingTarget = (ai) => ai.target?.alive === true;
const isPresent = (character) => character?.alive === true && !character.removed;

/** @type {NpcBehavior} */
const charge = {
  id: 'npc.charge',
  score: (ai) => (ai.target ? 70 : 0),
  prepare: hasLivingTarget,
  run(ai, dt) {
    const { c, target } = ai;
    if (!target?.alive) return false;
    ai.manageWeapons(flatDistance(c.pos, target.eyeWorld(eye)));
    if (!ai.fetchWeapon(FETCH_RADIUS_METRES)) ai.onFoot(dt, target, eye);
    return true;
  },
};

/** @type {NpcBehavior} */
const engageVisible = {
  id: 'npc.engage-visible',
  score: (ai) => (ai.target ? 60 : 0),
  prepare: hasLivingTarget,
  run(ai, dt, context) {
    const { c, target } = ai;
    if (!target) return false;
    // From where it stands, it couldn't reach anyone with a knife.
    if (c.item.def.kind === 'melee' && c.state === 'ground') return charge.run(ai, dt, context);
    fireAtTarget(ai, dt);
    // The world's clock, because `ai.timer` restarts with every burst and would pull the NPC to one side.
    c.input.moveX = 0.45 * Math.sin(0.9 * context.world.time + ai.variation);
    return true;
  },
};

/** @type {NpcBehavior} */
const investigate = {
  id: 'npc.investigate',
  score: ({ memory }, { world }) =>
    memory && (memory.heard || world.time - memory.at <= INVESTIGATE.seconds) ? 30 : 0,
  prepare: (ai) => Boolean(ai.memory?.point),
  exit(ai) {
    ai.lead = undefined;
  },
  run(ai, dt, { world }) {
    const { c, memory } = ai;
    if (!memory?.point) return false;
    // Squad members that see different enemies report them by turns, which would swing the NPC back and forth.
    if (!ai.lead || memory.at - ai.lead.at > INVESTIGATE.commitSeconds) ai.lead = memory;
    const { point } = ai.lead;
    const { x, y, z } = point;
    const isFar = c.pos.distanceTo(point) > INVESTIGATE.arriveMetres;
    if (isFar) ai.moveToward(x, z, { y: world.groundHeight(x, z, y) });
    if (!isFar || ai.navi.isRouteOver) c.yaw += INVESTIGATE.turnRadiansPerSecond * dt;
    return true;
  },
};

function nearestEnemy(ai, world) {
  const { c, profile } = ai;
  const distance = (other) => other.pos.distanceToSquared(c.pos);
  const enemies = world.near(c.pos, profile.huntRadius, (other) => other !== c && world.areEnemies(c, other));
  // Modes may refuse whoever is out of sight, but those are to be hunted.
  const isPrey = (other) => ai.validTarget?.(other) !== false || !ai.sees(other);
  return enemies.sort((a, b) => distance(a) - distance(b)).find(isPrey);
}

/** @type {NpcBehavior} */
const hunt = {
  id: 'npc.hunt',
  score: (ai, { world }) => {
    const hasGivenUp = world.time < ai.huntAt && ai.world.doors.revision === ai.huntDoors;
    return ai.profile.huntRadius > 0 && !hasGivenUp ? 20 : 0;
  },
  prepare: (ai, { world }) => isPresent(ai.prey) || nearestEnemy(ai, world) !== undefined,
  run(ai, dt, { world }) {
    ai.huntT -= dt;
    if (ai.huntT <= 0 || !isPresent(ai.prey)) {
      ai.huntT = HUNT.rescanSeconds;
      ai.prey = nearestEnemy(ai, world);
    }
    if (!ai.prey) return false;
    const { pos } = ai.prey;
    const distance = ai.c.pos.distanceTo(pos);
    ai.manageWeapons(distance);
    // A route to the height of a jump may lead to another floor.
    const y = ai.prey.state === 'air' ? world.groundHeight(pos.x, pos.z, pos.y) : pos.y;
    ai.moveToward(pos.x, pos.z, { sprint: distance > HUNT.sprintMetres, repath: 2, y });
    if (ai.navi.isRouteOver) {
      ai.huntAt = world.time + HUNT.giveUpSeconds;
      ai.huntDoors = ai.world.doors.revision;
    }
    return true;
  },
};

/** @type {NpcBehavior} */
const patrol = {
  id: 'npc.patrol',
  score: () => 1,
  run(ai, dt) {
    ai.manageWeapons();
    ai.idleAround(dt);
    return true;
  },
};

/** Backs off from the leader while facing the same way, if there is room. */
function backOff({ c, leader }, nav) {
  const { x, y, z } = c.pos;
  const distance = flatDistance(c.pos, leader.pos) || 1;
  const dx = (x - leader.pos.x) / distance;
  const dz = (z - leader.pos.z) / distance;
  if (!nav.clear(x, z, x + BACK_OFF.room * dx, z + BACK_OFF.room * dz, y)) return;
  c.input.moveX = (dx * Math.cos(c.yaw) - dz * Math.sin(c.yaw)) * BACK_OFF.speed;
  c.input.moveY = -(dx * Math.sin(c.yaw) + dz * Math.cos(c.yaw)) * BACK_OFF.speed;
}

/** @type {NpcBehavior} */
const follow = {
  id: 'npc.follow',
  score(ai) {
    const { c, leader, profile } = ai;
    if (!isPresent(leader)) return 0;
    // Having come just within the leash, it would turn back to the fight and leave again.
    const leash = profile.followLeash ?? FOLLOW.leash;
    const [, far] = profile.followDistance ?? FOLLOW.distance;
    // It comes no closer than its own distance.
    const returned = Math.max(FOLLOW.returned * leash, Math.min(far, leash));
    ai.isReturning = flatDistance(c.pos, leader.pos) > (ai.isReturning ? returned : leash);
    return ai.isReturning ? 35 : 15;
  },
  prepare: (ai) => isPresent(ai.leader),
  run(ai, _dt, { world }) {
    const { nav } = world;
    const { c, leader, profile } = ai;
    const [near, far] = profile.followDistance ?? FOLLOW.distance;
    const { pos } = leader;
    const distance = flatDistance(c.pos, pos);
    const yaw = leader.worldYaw();
    ai.manageWeapons();
    if (ai.makeWay(leader)) {
      ai.navi.stop();
      return true;
    }
    // The leader may jump or fly.
    const y = world.groundHeight(pos.x, pos.z, pos.y);
    const apart = Math.hypot(distance, y - c.pos.y);
    const isTooNear = apart < 0.5 * near;
    // After backing off it doesn't come back at once.
    const isOnOtherFloor =
      apart > (ai.navi.goal ? 0.5 : 0.7) * near &&
      !c.aboard &&
      !leader.aboard &&
      Math.abs(y - c.pos.y) > LEVEL_METRES &&
      !nav.clear(c.pos.x, c.pos.z, pos.x, pos.z, c.pos.y, y);
    // Once under way, it comes closer: otherwise it would stop and start on every step behind a slow leader.
    const isFar = distance > (ai.navi.goal ? (near + far) / 2 : far);
    if (isFar || isOnOtherFloor) {
      // Followers alternate between a slot to the right and one to the left behind their leader.
      const side = (ai.variation % 2 === 1 ? 0.6 : -0.6) * near;
      const x = pos.x + Math.cos(yaw) * side + Math.sin(yaw) * near;
      const z = pos.z - Math.sin(yaw) * side + Math.cos(yaw) * near;
      // Behind a leader upstairs there may be no floor.
      const slot = nav.clear(pos.x, pos.z, x, z, y, y) ? { x, z } : pos;
      ai.moveToward(slot.x, slot.z, { sprint: distance > 2.5 * far, repath: 1.5, y });
      return true;
    }
    ai.navi.stop();
    c.yaw = yaw;
    if (isTooNear) backOff(ai, nav);
    return true;
  },
};

export { fireAtTarget };

export const COMBAT_BEHAVIORS = [
  useGrenade,
  takeCover,
  awaitMedic,
  treatWounded,
  charge,
  engageVisible,
  investigate,
  hunt,
  patrol,
  follow,
];
