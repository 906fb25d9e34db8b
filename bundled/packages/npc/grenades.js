import { V } from '../../js/sdk/index.js';
import { threatOf, underFire } from './common.js';
import { planThrow } from './throwArc.js';

/** Metres: the throwing range, and the distance that teammates must have from the target. */
const GRENADE = { min: 14, max: 32, safety: 10 };
/** Metres: the nearest threat worth a screen, and the longest throw. At most `fraction` of the way to the threat. */
const SMOKE = { min: 10, max: 12, fraction: 0.4 };
/** Metres ahead that must be free of obstacles. */
const CLEARANCE_METRES = 4;
/**
 * How long an NPC waits after it found no clear arc, and after it put a grenade away again. Taking one in hand cancels a
 * reload, which needs this long to be made up for.
 */
const RETRY_SECONDS = { noArc: 2, putAway: 6 };

const eye = new V();
const direction = new V();

/** Returns what the NPC can throw now, and where. */
function aimThrow(ai, world) {
  const { c, target } = ai;
  if (ai.grenadeAt > world.time || c.state !== 'ground') return undefined;
  const isSmoke = underFire(ai, world) && c.inv.count('smokeGrenade') > 0;
  const source = isSmoke ? threatOf(ai) : target?.pos;
  if (!source) return undefined;
  const distance = c.pos.distanceTo(source);
  const point = isSmoke ? smokePoint(c, source, distance) : grenadePoint(c, source, distance, world);
  if (!point) return undefined;
  direction.subVectors(point, c.eyeWorld(eye)).normalize();
  if (world.blocked(eye, direction, CLEARANCE_METRES)) return undefined;
  return { id: isSmoke ? 'smokeGrenade' : 'grenade', point };
}

function smokePoint(c, threat, distance) {
  if (distance < SMOKE.min) return undefined;
  return c.pos.clone().lerp(threat, Math.min(SMOKE.fraction, SMOKE.max / distance));
}

function grenadePoint(c, target, distance, world) {
  if (distance < GRENADE.min || distance > GRENADE.max || c.inv.count('grenade') === 0) return undefined;
  const teammates = world.near(target, GRENADE.safety, (other) => other.team === c.team);
  return teammates.length > 0 ? undefined : target.clone();
}

/** @type {import('../../js/sdk/index.js').NpcBehavior} */
export const useGrenade = {
  id: 'npc.use-grenade',
  score: () => 110,
  prepare(ai, { world }) {
    const aim = aimThrow(ai, world);
    if (!aim) return false;
    if (ai.c.item.id === aim.id || planThrow(ai.c, aim, world)) return true;
    ai.grenadeAt = world.time + RETRY_SECONDS.noArc;
    return false;
  },
  run(ai, _dt, { world }) {
    const { c } = ai;
    const aim = aimThrow(ai, world);
    if (!aim) return false;
    if (c.item.id !== aim.id) c.selectThrowable(aim.id);
    if (c.item.id !== aim.id) return false;
    if (!c.canAttack()) return true;
    ai.face(aim.point);
    const plan = planThrow(c, aim, world);
    if (!plan) return false;
    if (c.attackAt(plan.landing, plan.seconds)) ai.grenadeAt = world.time + ai.profile.grenadeEvery;
    return true;
  },
  exit(ai, { world }, reason) {
    const hasThrown = ai.grenadeAt > world.time;
    if (!hasThrown) ai.grenadeAt = world.time + RETRY_SECONDS.putAway;
    // Not every behaviour readies a gun, for example in cover.
    if (ai.c.alive && reason !== 'released') ai.manageWeapons();
  },
};
