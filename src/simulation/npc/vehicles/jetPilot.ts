// Jets and planes are steered by their pilot's look, and `moveY` moves the throttle.
import { clamp, headingFromDir, wrapAngle, yawFromDir } from '#core/math.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { SeatBrain } from './seatBrain.ts';

/** In metres. */
const ALTITUDE = {
  climbOut: 90,
  cruise: 180,
  hunt: 170,
  pullOut: 70,
  extended: 140,
  airborne: 8,
  minGuided: 60,
};
const RETARGET_SECONDS = 2;
/** The stock bombs, in m/s². */
const BOMB_GRAVITY = 12;
/** Leads an aircraft as if bullets flew at this speed, in m/s. */
const BULLET_SPEED_GUESS = 600;

const forward = new V();
const direction = new V();
const point = new V();
const velocity = new V();

function throttleTo({ c, v: { throttle = 0 } }: SeatBrain, wanted: number): void {
  c.input.moveY = throttle < wanted - 0.05 ? 1 : throttle > wanted + 0.05 ? -1 : 0;
}

function steer({ c }: SeatBrain, along: V, maxClimb = 1): void {
  const { x, y, z } = direction.copy(along).normalize();
  c.yaw = yawFromDir(x, z);
  c.pitch = Math.asin(clamp(y, -maxClimb, maxClimb));
}

function climb(brain: SeatBrain, slope: number): void {
  steer(brain, brain.v.forward(direction).setY(slope));
}

/** Keeps the nose level until the take-off speed. */
function takeOff(brain: SeatBrain): void {
  const { speedF = 0, def } = brain.v;
  climb(brain, 'takeoffSpeed' in def && speedF > Number(def.takeoffSpeed) ? 0.3 : 0);
}

/** Heads for a point on the ground plane, with a slope. */
function cruise(brain: SeatBrain, { x, z }: Pick<V, 'x' | 'z'>, slope: number): void {
  const { pos } = brain.v;
  steer(
    brain,
    direction
      .set(x - pos.x, 0, z - pos.z)
      .normalize()
      .setY(slope),
  );
}

function enter(brain: SeatBrain, state: SeatBrain['state']): void {
  brain.state = state;
  brain.stateT = 0;
}

/** Flies toward a given destination. */
export function flyJetTo(brain: SeatBrain, { x, y, z }: Vector3Like): void {
  const { c, v, world } = brain;
  c.input.moveY = (v.throttle ?? 0) < 0.8 ? 1 : 0;
  if (v.grounded) takeOff(brain);
  else if (v.altitude() < ALTITUDE.minGuided) climb(brain, 0.4);
  else
    steer(
      brain,
      point.set(x, Math.max(y, world.landingHeight(x, z, y) + ALTITUDE.climbOut), z).sub(v.pos),
      0.6,
    );
}

/** Takes off and climbs; then dogfights aircraft, or makes gun and bomb runs on ground targets. */
export function jetPilot(brain: SeatBrain): void {
  const { v } = brain;
  const altitude = v.altitude();
  v.forward(forward);
  if (v.grounded || (brain.state === 'start' && altitude < ALTITUDE.climbOut)) {
    throttleTo(brain, 1);
    if (v.grounded) takeOff(brain);
    else climb(brain, 0.35);
    return;
  }
  if (brain.state === 'start') enter(brain, 'hunt');
  brain.lookT -= brain.dt;
  if (brain.lookT <= 0) {
    brain.lookT = RETARGET_SECONDS;
    if (brain.state !== 'dive' || !brain.target) brain.target = chooseTarget(brain);
  }
  const { target } = brain;
  if (!target) {
    throttleTo(brain, 0.5);
    cruise(brain, brain.world.map.center, (ALTITUDE.cruise - altitude) / 400);
    return;
  }
  const offset = brain.pointOf(target, point).sub(v.pos);
  if ((target.vehicle?.altitude() ?? 0) > ALTITUDE.airborne) dogfight(brain, target, offset, altitude);
  else if (brain.state === 'hunt') lineUp(brain, offset, altitude);
  else if (brain.state === 'dive') dive(brain, offset, altitude);
  else extend(brain, altitude);
}

/** Characters on foot, and whoever controls a tank, a helicopter, or a jet close ahead. */
function chooseTarget({ ai, v }: SeatBrain): Character | undefined {
  const { target } = ai;
  if (!target || !ai.targetAllowed(target)) return undefined;
  const { vehicle } = target;
  if (!vehicle) return target;
  if (!vehicle.alive || target.vseat !== 0) return undefined;
  const isCloseAhead = vehicle.kind === 'jet' && isAhead(direction.copy(vehicle.pos).sub(v.pos), 650, 0.5);
  return isCloseAhead || vehicle.kind === 'heli' || vehicle.kind === 'tank' ? target : undefined;
}

const isAhead = (offset: V, range: number, cosine: number): boolean =>
  offset.length() < range && offset.dot(forward) > cosine * offset.length();

function dogfight(brain: SeatBrain, target: Character, offset: V, altitude: number): void {
  const distance = offset.length();
  throttleTo(brain, distance > 300 ? 1 : 0.65);
  if (target.vehicle?.kind === 'jet' && !isAhead(offset, 900, 0.2)) {
    brain.target = undefined;
    brain.state = 'hunt';
  }
  const lead = offset.addScaledVector(target.velocity(velocity), distance / BULLET_SPEED_GUESS).normalize();
  // Keeps the fight over the map.
  lead.y = clamp(lead.y + (ALTITUDE.cruise - altitude) / 600, -0.5, 0.5);
  steer(brain, lead);
  brain.c.input.fire = distance < 550 && forward.angleTo(lead) < 0.07;
}

function lineUp(brain: SeatBrain, offset: V, altitude: number): void {
  const flat = Math.hypot(offset.x, offset.z);
  throttleTo(brain, 0.8);
  steer(
    brain,
    direction.set(offset.x / (flat || 1), (ALTITUDE.hunt - altitude) / 300, offset.z / (flat || 1)),
  );
  if (flat > 400 && flat < 750 && forward.angleTo(offset) < 0.6) enter(brain, 'dive');
  else if (brain.stateT > 30) {
    brain.target = undefined;
    brain.stateT = 0;
  }
}

function dive(brain: SeatBrain, offset: V, altitude: number): void {
  const { c, v } = brain;
  const distance = offset.length();
  throttleTo(brain, 0.6);
  steer(brain, offset);
  c.input.fire = distance < 450 && forward.angleTo(offset) < 0.08;
  const bombReach = (v.speedF ?? 0) * Math.sqrt((2 * Math.max(1, altitude)) / BOMB_GRAVITY);
  const offCourse = wrapAngle(headingFromDir(offset.x, offset.z) - v.heading);
  c.input.fire2 = Math.abs(Math.hypot(offset.x, offset.z) - bombReach) < 25 && Math.abs(offCourse) < 0.25;
  if (altitude < ALTITUDE.pullOut || distance < 110 || brain.stateT > 12) enter(brain, 'extend');
}

function extend(brain: SeatBrain, altitude: number): void {
  throttleTo(brain, 1);
  climb(brain, 0.4);
  if (brain.stateT <= 6 || altitude <= ALTITUDE.extended) return;
  enter(brain, 'hunt');
  brain.lookT = 0;
}
