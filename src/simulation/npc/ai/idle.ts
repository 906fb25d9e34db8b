// What an NPC does without a target.
import { AI } from '#content/stock/npcCombat.ts';
import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import type { Vehicle } from '../../vehicles/base/vehicle.ts';
import type { AiState } from './aiState.ts';
import { between, pickGoal } from './npcWorld.ts';
import { randomGoal } from './randomGoal.ts';

/** Distances in metres, times in seconds. */
const PATROL = { timeout: 90, arrival: 4, nearEnough: 10, sprint: 45 };
const STROLL = { timeout: 60, arrival: 1.5, nearEnough: 5, speed: 0.55, radius: 15 };
const NEARBY = { attempts: 12, distance: [2, 8] } as const;
const SEARCH = { timeout: 25, arrival: 2.5, sprint: 20, lookAround: 2.5, radiansPerSecond: 1.6 };
const RIDE = { scanEvery: 1, radius: 35, maxAltitude: 3, reach: 2.5 };

/** Walks with the squad toward goals that the mode picks. */
export function patrol(ai: AiState, dt: number): void {
  const { c, squad, navi, offset } = ai;
  // Every member adds its share, so that the goal ages in real time.
  squad.since += dt / (squad.members || 1);
  if (!squad.goal || squad.since > PATROL.timeout || navi.failed) {
    squad.goal = pickGoal(ai.world, c);
    squad.since = 0;
    navi.reset();
  }
  if (!squad.goal) return;
  const [x, z] = [squad.goal.x + offset.x, squad.goal.z + offset.z];
  const distance = Math.hypot(x - c.pos.x, z - c.pos.z);
  if (distance >= PATROL.arrival) {
    const isUnderWay =
      ai.moveToward(x, z, { sprint: distance > PATROL.sprint, y: squad.goal.y }) || navi.waiting;
    if (isUnderWay || (distance >= PATROL.nearEnough && !navi.isRouteOver)) return;
  }
  squad.goal = undefined;
}

/** Where it began to stroll. Whoever was led or chased far away from there begins anew. */
function homeOf(ai: AiState): V {
  const { pos } = ai.c;
  if (!ai.home || ai.home.distanceTo(pos) > 2 * STROLL.radius) ai.home = pos.clone();
  return ai.home;
}

/** A random place to which the straight way is clear. In a pen or on a roof, hardly any other can be reached. */
function placeNearby({ c, world, navi }: AiState): V | undefined {
  const { x, y, z } = c.pos;
  for (let n = 0; n < NEARBY.attempts; n++) {
    const angle = between(world, 0, 2 * Math.PI);
    const distance = between(world, ...NEARBY.distance);
    const [goalX, goalZ] = [x + distance * Math.cos(angle), z + distance * Math.sin(angle)];
    if (navi.nav.clear(x, z, goalX, goalZ, y))
      return new V(goalX, world.groundHeight(goalX, goalZ, y), goalZ);
  }
  return undefined;
}

/** Walks from one place to another, and rests at each. */
export function strollAround(ai: AiState, dt: number): void {
  const { c, world, navi } = ai;
  if (ai.pause > 0) {
    ai.pause -= dt;
    return;
  }
  ai.stroll ??= randomGoal(world, navi.nav, homeOf(ai), STROLL.radius, ai.staysNearby);
  const goal = ai.stroll;
  if (!goal) return;
  // With a route but no movement, it is waiting for a door to open.
  const isUnderWay =
    ai.moveToward(goal.x, goal.z, { speed: STROLL.speed, y: goal.y }) ||
    navi.waiting ||
    navi.route.length > 0;
  // A vehicle may stand on the goal.
  const isBlocked = navi.failures > 0;
  const hasArrived = c.pos.distanceTo(goal) <= (isBlocked ? STROLL.nearEnough : STROLL.arrival);
  if (isUnderWay && !navi.failed && ai.timer <= STROLL.timeout && !hasArrived) return;
  // It may have fallen off a roof or a cliff, and can't get back.
  if (!hasArrived) ai.home = undefined;
  ai.stroll = hasArrived || isUnderWay ? undefined : placeNearby(ai);
  ai.timer = 0;
  navi.stop();
  ai.pause = between(world, ...AI.wanderPause);
  c.yaw += between(world, -1.5, 1.5);
}

/** Visits the place where a target was lost and looks around. Returns true while it is busy with that. */
export function search(ai: AiState, dt: number): boolean {
  const { c, world, navi, lastSeen } = ai;
  if (!lastSeen) return false;
  lastSeen.t += dt;
  if (lastSeen.t > SEARCH.timeout) {
    ai.lastSeen = undefined;
    return false;
  }
  const { x, y, z } = lastSeen;
  const distance = c.pos.distanceTo(lastSeen);
  const isWalking =
    distance > SEARCH.arrival &&
    ai.moveToward(x, z, { sprint: distance > SEARCH.sprint, y: world.groundHeight(x, z, y) });
  if (isWalking || navi.waiting) return true;
  ai.searchT += dt;
  c.yaw += SEARCH.radiansPerSecond * dt;
  if (ai.searchT > SEARCH.lookAround || navi.failed) {
    ai.lastSeen = undefined;
    ai.searchT = 0;
    navi.stop();
  }
  return true;
}

const playerIn = ({ crew }: Vehicle): CharacterState | undefined => crew.find(({ isPlayer }) => isPlayer);

/**
 * Whether a vehicle has a crew and a free seat that an NPC may take. It gets in with a player only while the vehicle
 * stands, and never takes the wheel from them: as the driver, it wouldn't stop to let them out.
 */
function hasRoom(vehicle: Vehicle): boolean {
  const { alive, removed, crew, driver } = vehicle;
  if (!alive || removed || crew.length === 0 || !vehicle.freeSeat()) return false;
  return !playerIn(vehicle) || (driver !== undefined && vehicle.canExit());
}

/** On a bridge or a roof, a vehicle stops for those who are up there too. */
function isInAir(vehicle: Vehicle, { pos }: Character): boolean {
  const isLevel = Math.abs(vehicle.pos.y - pos.y) < RIDE.maxAltitude;
  return (isLevel ? vehicle.clearance() : vehicle.altitude()) >= RIDE.maxAltitude;
}

/** Boards a nearby friendly vehicle that has a crew and a free seat. Returns true while it is busy with that. */
export function rideAlong(ai: AiState, dt: number): boolean {
  const { c, world } = ai;
  if (!c.capabilities.vehicles) return false;
  ai.rideT -= dt;
  if (ai.rideT <= 0) {
    ai.rideT = RIDE.scanEvery;
    ai.rideWith = world.vehicles.find(
      (vehicle) =>
        vehicle.team === c.team &&
        vehicle.kind !== 'jet' &&
        vehicle.kind !== 'plane' &&
        flatDistance(vehicle.pos, c.pos) <= RIDE.radius &&
        hasRoom(vehicle) &&
        !isInAir(vehicle, c),
    );
  }
  const vehicle = ai.rideWith;
  if (!vehicle || !hasRoom(vehicle) || isInAir(vehicle, c)) {
    ai.rideWith = undefined;
    return false;
  }
  const { x, y, z } = vehicle.pos;
  if (flatDistance(vehicle.pos, c.pos) >= vehicle.def.radius + RIDE.reach)
    return ai.moveToward(x, z, { sprint: true, repath: 3, y });
  const player = playerIn(vehicle);
  ai.ride = player && { vehicle, player };
  vehicle.enter(c);
  ai.rideWith = undefined;
  // It may get out far from where it was strolling.
  ai.stroll = undefined;
  ai.navi.stop();
  return true;
}

/** Gets out after the player with whom it rode along: otherwise the vehicle would soon drive away without them. */
export function leaveWithPlayer(ai: AiState): void {
  const { c, ride } = ai;
  if (!ride || ride.vehicle !== c.vehicle || ride.vehicle.seatOf(ride.player)) return;
  if (ride.vehicle.exit(c)) ai.ride = undefined;
}
