// Where soldiers spawn: near the front once their side holds a place, else in its staging area.
import { flatDistance, V } from '../../js/sdk/index.js';
import { nearestFirst } from './streets.js';

/** The street tiles in which a side first spawns. */
export const STAGING_TILES = 5;
/** Soldiers come back in one of this many streets, at least this far from the place that they are to take. In metres. */
const FRONT = { streets: 3, distance: 40 };
/** Metres that a side keeps from enemies if it can. */
const SAFE_DISTANCE = 40;
/**
 * Players also start out of the sight of enemies this close, whose vehicles would kill them at once, and NPCs out of that
 * of enemy players, who would see them appear. In metres.
 */
const SIGHT = { player: 200, npc: 120 };
/** Nor do players start where an enemy who keeps moving sees them so soon. In seconds. */
const LOOK_AHEAD = 2.5;
const EYE_HEIGHT = 1.6;

/** For an NPC, which enemy players may drive further back in the base. `goal` is the place that it is to take, if any. */
export function startForNpc(war, side, goal) {
  const isWatched = war.participants.some(({ alive, team }) => alive && team !== side.id);
  return startIn(war, side, goal, isWatched ? side.home : side.streets, threatTo(war, side, false));
}

export const startForPlayer = (war, side, goal) =>
  startIn(war, side, goal, side.home, threatTo(war, side, true));

/** A free spot in a street, looking along it to the front. On a map without streets, one in the side's districts. */
function startIn(war, side, goal, home, threatAt) {
  const { map, spawn, random } = war.game;
  const pick = (list) => list[Math.floor(random() * list.length)];
  const facingOf = (street) => street.toward(goal?.pos ?? war.front);
  // The left lane: vehicles park on the right.
  const laneOf = (street) => street.beside(facingOf(street), -2);
  const threat = (street) => threatAt(laneOf(street));
  const street = pick(frontStreets(war, side, goal, threat)) ?? pick(safestStreets(home, threat));
  if (street) {
    const lane = laneOf(street);
    // Beside the lane only if a vehicle blocks it.
    const at =
      spawn.spread(lane, { min: 0, max: 1.5, clearance: 1 }) ??
      spawn.spread(lane, { min: 1.5, max: 6, clearance: 1 }) ??
      lane;
    return { at, facing: facingOf(street) };
  }
  const district = pick(side.districts.flatMap((id) => map.places(id))) ?? map.start() ?? map.spawnPoints[0];
  return { at: spawn.spread(district, { min: 0, max: 8 }) ?? district, facing: undefined };
}

/** The streets nearest to `goal` that lie on the side's own ground, without a threat. */
function frontStreets(war, side, goal, threat) {
  const held = war.places.filter((place) => place.isHeldBy(side.id));
  if (!goal || held.length === 0) return [];
  const baseOf = ({ streets }) => streets.slice(0, 1);
  const own = [...held, ...baseOf(side)];
  const others = [
    ...war.places.filter((place) => !held.includes(place)),
    ...war.sides.filter((other) => other !== side).flatMap(baseOf),
  ];
  const distance = (places, { pos }) => Math.min(...places.map((place) => flatDistance(place.pos, pos)));
  const streets = war.streets.filter(
    (street) =>
      distance(own, street) < distance(others, street) &&
      flatDistance(street.pos, goal.pos) > FRONT.distance &&
      !war.motorPool.isReserved(street.pos),
  );
  const free = [];
  // Measuring threats takes long, so only as many as necessary.
  for (const street of nearestFirst(streets, goal.pos)) {
    if (threat(street) === Infinity) free.push(street);
    if (free.length === FRONT.streets) break;
  }
  return free;
}

/** The first few streets without a threat, or else the one whose threat is farthest. */
function safestStreets(streets, threat) {
  const distances = streets.map(threat);
  const most = Math.max(...distances);
  return streets.filter((_, index) => distances[index] === most).slice(0, STAGING_TILES);
}

/** Returns a function that measures a spot's distance to the nearest enemy who is too close, or must not see it. */
function threatTo({ game: { actors, combat }, sides }, { id }, forPlayer) {
  const enemies = actors
    .all({ alive: true })
    .filter(({ team }) => team !== id && sides.some((side) => side.id === team));
  return (pos) => {
    const eyes = new V(pos.x, pos.y + EYE_HEIGHT, pos.z);
    const isSeenBy = (enemy, seconds) => {
      const from = actors.eye(enemy).addScaledVector(enemy.velocity(new V()), seconds);
      return combat.lineOfSight(from, eyes);
    };
    const nearest = nearestFirst(enemies, pos).find((enemy) => {
      const metres = flatDistance(enemy.pos, pos);
      if (metres < SAFE_DISTANCE) return true;
      if (forPlayer) return metres < SIGHT.player && (isSeenBy(enemy, 0) || isSeenBy(enemy, LOOK_AHEAD));
      return enemy.isPlayer && metres < SIGHT.npc && isSeenBy(enemy, 0);
    });
    return nearest ? flatDistance(nearest.pos, pos) : Infinity;
  };
}
