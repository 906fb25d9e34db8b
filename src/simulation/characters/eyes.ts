// Where a character looks from, and where to.
import { CHARACTER } from '#content/stock/character.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Euler, Quaternion } from '#scene/three.ts';
import type { Person } from './person.ts';

/** Radians: nobody looks further up or down. */
export const PITCH_LIMIT = 1.45;
/** Metres that the head is ahead of the feet, lying down. */
const PRONE_EYE_FORWARD = 0.75;
/** Metres that the head keeps from a wall. */
const CLEARANCE = 0.15;
/** Radians that the head tilts for each metre of leaning. */
const LEAN_ROLL = -0.22;
/** Metres above the ground or the deck, of the dead. */
const FALLEN = 0.3;
/** Metres a second, and metres below the waves, of who sinks. */
const SINKING = { drowning: 0.9, dead: 0.6, deadDepth: 2.7 };

export function eyeWorld(person: Person, out: V): V {
  const { pos, local, boat, seat, world } = person;
  switch (person.state) {
    case 'vehicle':
      return person.vehicle ? person.vehicle.seatEye(person.vseat ?? 0, out) : out.copy(pos);
    case 'deck':
      return aboard(person, out.set(local.x, local.y + person.eyeHeight, local.z));
    case 'seat':
      return aboard(person, seat ? out.copy(seat.pos).setY(seat.pos.y + seat.eye) : out.copy(local));
    case 'swim':
    case 'drown': {
      const sunk = person.state === 'drown' ? SINKING.drowning * person.stateT : 0;
      return out.set(pos.x, world.waveHeight(pos.x, pos.z) + CHARACTER.swimHeadY - sunk, pos.z);
    }
    case 'dead':
      if (person.diedOn === 'vehicle') return out.copy(pos);
      if (boat) return aboard(person, out.set(local.x, local.y + FALLEN, local.z));
      if (person.diedOn !== 'water') return out.copy(pos).setY(pos.y + FALLEN);
      return out.set(
        pos.x,
        world.waveHeight(pos.x, pos.z) - SINKING.deadDepth - SINKING.dead * person.stateT,
        pos.z,
      );
    default: {
      const sin = Math.sin(person.yaw);
      const cos = Math.cos(person.yaw);
      out.set(pos.x + cos * person.lean, pos.y + person.eyeHeight, pos.z - sin * person.lean);
      return person.prone > 0 ? stretch(person, out, ahead.set(-sin, 0, -cos)) : out;
    }
  }
}

const ahead = new V();

/** Moves the eyes to where the head of somebody lying is. It never goes through a wall. */
function stretch({ prone, world }: Person, out: V, direction: V): V {
  const reach = PRONE_EYE_FORWARD * prone;
  const wall = world.rayStatic(out, direction, reach + CLEARANCE);
  return out.addScaledVector(direction, wall ? Math.max(0, wall.t - CLEARANCE) : reach);
}

const inBoat = new V();

/** From the boat's space into the world. */
const aboard = ({ boat }: Person, out: V): V => (boat ? boat.toWorld(inBoat.copy(out), out) : out);

export const worldYaw = ({ yaw, aboard: isAboard, boat }: Person): number =>
  isAboard && boat ? yaw + boat.heading : yaw;

const angles = new Euler(0, 0, 0, 'YXZ');
const ofBoat = new Quaternion();
const look = new Quaternion();

export function lookQuaternion(person: Person, out: Quaternion): Quaternion {
  out.setFromEuler(angles.set(person.pitch, person.yaw, LEAN_ROLL * person.lean));
  return person.aboard && person.boat ? out.premultiply(person.boat.group.getWorldQuaternion(ofBoat)) : out;
}

export const lookDir = (person: Person, out: V): V =>
  out.set(0, 0, -1).applyQuaternion(lookQuaternion(person, look));

const eye = new V();

export function faceToward(person: Person, point: V): void {
  eyeWorld(person, eye);
  const x = point.x - eye.x;
  const y = point.y - eye.y;
  const z = point.z - eye.z;
  const flat = Math.hypot(x, z);
  if (!Number.isFinite(flat + y) || (flat < 0.0001 && Math.abs(y) < 0.0001)) return;
  person.yaw = Math.atan2(-x, -z) - (worldYaw(person) - person.yaw);
  person.pitch = clamp(Math.atan2(y, flat), -PITCH_LIMIT, PITCH_LIMIT);
}
