// A character's eye position and view direction.
import { CHARACTER, PITCH_LIMIT } from '#content/stock/character.ts';
import { clamp, flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Euler, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '../characterState.ts';
import { slopeUnder } from './stances.ts';

/** Metres from the feet forward to the eyes when prone. */
const PRONE_EYE_FORWARD = 0.75;
/** Minimum distance from the head to a wall, in metres. */
const WALL_CLEARANCE = 0.15;
/** Head roll in radians per metre of lean. */
export const LEAN_ROLL = -0.22;
/** Metres above the ground or deck. */
const DEAD_EYE_HEIGHT = 0.3;
/** Sink speeds in m/s, and the initial depth of a dead body in metres. */
const SINKING = { drowning: 0.9, dead: 0.6, deadDepth: 2.7 };
/** Metres. A nearer point has no direction. */
const MIN_FACING_DISTANCE = 0.0001;

export function eyeWorld(character: CharacterState, out: V): V {
  const { pos, local, boat, seat, world } = character;
  switch (character.state) {
    case 'vehicle':
      return character.vehicle ? character.vehicle.seatEye(character.vseat ?? 0, out) : out.copy(pos);
    case 'deck':
      return aboard(character, out.set(local.x, local.y + character.eyeHeight, local.z));
    case 'seat':
      return aboard(character, seat ? out.copy(seat.pos).setY(seat.pos.y + seat.eye) : out.copy(local));
    case 'swim':
    case 'drown': {
      const sunk = character.state === 'drown' ? SINKING.drowning * character.stateT : 0;
      // On a client, a swimmer follows the server's a little late, and may still be ashore.
      const water = world.waveHeight(pos.x, pos.z);
      const height = Number.isFinite(water) ? water + CHARACTER.swimHeadY : pos.y + character.eyeHeight;
      return out.set(pos.x, height - sunk, pos.z);
    }
    case 'dead':
      if (character.diedOn === 'vehicle') return out.copy(pos);
      if (boat) return aboard(character, out.set(local.x, local.y + DEAD_EYE_HEIGHT, local.z));
      if (character.diedOn !== 'water') return out.copy(pos).setY(pos.y + DEAD_EYE_HEIGHT);
      return out.set(
        pos.x,
        world.waveHeight(pos.x, pos.z) - SINKING.deadDepth - SINKING.dead * character.stateT,
        pos.z,
      );
    default: {
      const sin = Math.sin(character.yaw);
      const cos = Math.cos(character.yaw);
      out.set(pos.x + cos * character.lean, pos.y + character.eyeHeight, pos.z - sin * character.lean);
      return character.prone > 0 ? offsetProneEye(character, out, ahead.set(-sin, 0, -cos)) : out;
    }
  }
}

const UP = new V(0, 1, 0);
const DOWN = new V(0, -1, 0);
const ahead = new V();
const beside = new V();
const probe = new V();
/**
 * Metres to the side and up from which rays also look ahead, for a wall that the head lies along and a step just below the
 * eye. Less to the side than the clearance.
 */
const PROBES = [
  [0, 0],
  [-0.14, 0],
  [0.14, 0],
  [0, -0.2],
] as const;

/** Moves the eye up (or down, if negative), stopping short of ceilings and floors. */
function raiseEye({ world }: CharacterState, eye: V, distance: number): void {
  const way = Math.abs(distance);
  const hit = world.rayStatic(eye, distance > 0 ? UP : DOWN, way + WALL_CLEARANCE);
  eye.y += Math.sign(distance) * (hit ? Math.max(0, hit.t - WALL_CLEARANCE) : way);
}

/** Moves the eye forward to the prone head position, stopping short of walls and of ground as high as the eye. */
function offsetProneEye(character: CharacterState, out: V, direction: V): V {
  const { prone, pos, world } = character;
  for (const side of [-1, 1]) {
    beside.set(-direction.z * side, 0, direction.x * side);
    const wall = world.rayStatic(out, beside, WALL_CLEARANCE);
    if (wall) out.addScaledVector(beside, wall.t - WALL_CLEARANCE);
  }
  let reach = PRONE_EYE_FORWARD * prone;
  const slope = slopeUnder(character);
  // Before it looks ahead, or it would meet the next steps of stairs.
  if (slope > 0) raiseEye(character, out, slope * reach);
  for (const [aside, up] of PROBES) {
    probe.copy(out).addScaledVector(beside, aside).y += up;
    const wall = world.rayStatic(probe, direction, reach + WALL_CLEARANCE);
    if (wall) reach = Math.max(0, wall.t - WALL_CLEARANCE);
  }
  const rise = world.map.heightAt(out.x + direction.x * reach, out.z + direction.z * reach) - pos.y;
  const room = out.y - WALL_CLEARANCE - pos.y;
  if (rise > room) reach *= room / rise;
  out.addScaledVector(direction, reach);
  if (slope < 0) raiseEye(character, out, slope * reach);
  out.y = Math.max(out.y, world.map.heightAt(out.x, out.z) + WALL_CLEARANCE);
  return out;
}

const inBoat = new V();

/** Converts `out` from boat space to world space. */
const aboard = ({ boat }: CharacterState, out: V): V => (boat ? boat.toWorld(inBoat.copy(out), out) : out);

export const worldYaw = ({ yaw, aboard: isAboard, boat }: CharacterState): number =>
  isAboard && boat ? yaw + boat.heading : yaw;

const angles = new Euler(0, 0, 0, 'YXZ');
const boatRotation = new Quaternion();
const look = new Quaternion();

export function lookQuaternion(character: CharacterState, out: Quaternion): Quaternion {
  out.setFromEuler(angles.set(character.pitch, character.yaw, LEAN_ROLL * character.lean));
  return character.aboard && character.boat
    ? out.premultiply(character.boat.group.getWorldQuaternion(boatRotation))
    : out;
}

export const lookDir = (character: CharacterState, out: V): V =>
  out.set(0, 0, -1).applyQuaternion(lookQuaternion(character, look));

const eye = new V();

/** Turns the eyes towards the point, although turning moves them while the character leans or lies. */
export function faceToward(character: CharacterState, point: V): void {
  const { pos, state, lean } = character;
  const axis = state === 'ground' || state === 'air' ? pos : eyeWorld(character, eye);
  const x = point.x - axis.x;
  const z = point.z - axis.z;
  const distance = Math.hypot(x, z);
  if (!Number.isFinite(distance + point.y)) return;
  if (distance > MIN_FACING_DISTANCE) {
    const aside = Math.asin(clamp(lean / distance, -1, 1));
    character.yaw = Math.atan2(-x, -z) + aside - (worldYaw(character) - character.yaw);
  }
  const up = point.y - eyeWorld(character, eye).y;
  const flat = flatDistance(point, eye);
  if (flat + Math.abs(up) > MIN_FACING_DISTANCE)
    character.pitch = clamp(Math.atan2(up, flat), -PITCH_LIMIT, PITCH_LIMIT);
}
