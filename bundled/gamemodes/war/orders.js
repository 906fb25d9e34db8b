// What this mode adds to the base soldier's behaviours. Their scores fit between its own: 1 patrol, 30 investigate,
// 60 engage, 100 take cover.
import { flatDistance } from '../../js/sdk/index.js';
import { keepClear } from './seats.js';

/** In metres. */
const POST = { min: 2, max: 11, arrival: 1.5 };
const SPRINT_FROM = 25;
/** A soldier advances on an enemy beyond `max` (or its weapon's range), until it is this fraction of that away. */
const FIRING_RANGE = { max: 55, closeIn: 0.85 };
/** It goes on for so long after losing sight of the enemy: turning back at every corner, it would swing to and fro. */
const ADVANCE_BLIND_SECONDS = 5;
const VEHICLE = { range: 240, reach: 5.5 };
/** It gives up a vehicle to which it gets no closer, and tries again later. */
const BOARDING = { patience: 4, retryAfter: 30 };
const POST_SECONDS = 12;
const LOOKOUT_CHANCE = 0.5;

/** Now and then, a raised post inside a capture point. */
function lookoutOf({ map, random }, objective) {
  const lookouts = map.places('lookout').filter((spot) => objective.contains(spot));
  return random() < LOOKOUT_CHANCE ? lookouts[Math.floor(random() * lookouts.length)] : undefined;
}

/** Goes to a post inside the squad's capture point, keeps watch there, and moves to another now and then. */
function holdObjective({ game }, { squad }) {
  let post;
  return {
    id: 'war.objective',
    score: () => (squad.objective ? 25 : 0),
    run(agent) {
      const { objective } = squad;
      if (post?.objective !== objective || post.watch <= 0 || agent.navigation.failed) {
        const at =
          lookoutOf(game, objective) ??
          game.spawn.spread(objective.pos, POST) ??
          game.spawn.open(objective.pos);
        post = { objective, at, watch: POST_SECONDS * (0.5 + game.random()) };
        agent.stop();
      }
      agent.readyWeapon();
      const distance = flatDistance(agent.position, post.at);
      if (distance > POST.arrival) agent.moveTo(post.at, { sprint: distance > SPRINT_FROM, repath: 1 });
      else {
        post.watch -= agent.dt;
        agent.idleLook();
      }
    },
  };
}

/** Keeps advancing while it fires at an enemy too far away to hit, unless it is holding its point. */
function pressOn({ squad }) {
  /** When an advance that is under way ends without an enemy in sight. */
  let blindUntil = 0;
  return {
    id: 'war.press-on',
    exit() {
      blindUntil = 0;
    },
    score({ targetPosition, position, weaponRange, time }) {
      if (!squad.objective || squad.objective.contains(position)) return 0;
      const isAdvancing = time < blindUntil;
      if (!targetPosition) return isAdvancing ? 65 : 0;
      const range = Math.min(weaponRange, FIRING_RANGE.max) * (isAdvancing ? FIRING_RANGE.closeIn : 1);
      return flatDistance(position, targetPosition) > range ? 65 : 0;
    },
    run(agent) {
      if (agent.targetPosition) blindUntil = agent.time + ADVANCE_BLIND_SECONDS;
      agent.moveTo(squad.objective.pos);
      agent.engage();
    },
  };
}

/**
 * Whether soldiers leave their side's only helicopter to its players, or to the first ones who join a server: they would
 * never land to let one in.
 */
const isHeliForPlayers = (war, side) =>
  war.countOf({ id: side }) > 0 || (war.game.dedicated && war.participants.length === 0);

/** Mans the nearest armed vehicle of its side. In the seat, the engine's vehicle brain takes over. */
function manVehicle(war) {
  const { game, motorPool } = war;
  /** The time until which each vehicle that it could not get to is left out. */
  const givenUp = new Map();
  let stuckFor = 0;
  const nearest = ({ actor, position, time }) =>
    motorPool.nearestOpenSeat(
      actor.team,
      position,
      VEHICLE.range,
      (vehicle) =>
        !(givenUp.get(vehicle) > time) && !(vehicle.kind === 'heli' && isHeliForPlayers(war, actor.team)),
    );
  return {
    id: 'war.man-vehicle',
    score: () => 35,
    prepare: (agent) => nearest(agent) !== undefined,
    run(agent) {
      const vehicle = nearest(agent);
      if (!vehicle) return false;
      if (game.vehicles.enter(agent.actor, vehicle, { reach: VEHICLE.reach })) return true;
      const isMoving = agent.moveTo(vehicle.pos, { sprint: true, repath: 3 });
      const { waiting, failed } = agent.navigation;
      stuckFor = isMoving || waiting ? 0 : stuckFor + agent.dt;
      if (!failed && stuckFor < BOARDING.patience) return true;
      stuckFor = 0;
      givenUp.set(vehicle, agent.time + BOARDING.retryAfter);
      return false;
    },
  };
}

export const behaviorsFor = (war, soldier) => [
  holdObjective(war, soldier),
  pressOn(soldier),
  ...(soldier.isCrew ? [keepClear(war), manVehicle(war)] : []),
];
