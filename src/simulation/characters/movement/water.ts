// Entering deep water, swimming and drowning.
import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { forgetBystander } from '../deathCredit.ts';
import { SWIMMING } from '../pose/hitBox.ts';
import { MIN_MOVE_LENGTH_SQ, moveVector } from './moveVector.ts';
import { isFar, limitPush, pushLimit } from './pushLimit.ts';
import { staminaPolicy, takeSwimReserve } from './stamina.ts';
import { substepCount } from './substeps.ts';

/** Swim speed multipliers. */
const SPRINT_SWIM = 1.5;
const AIM_SWIM = 0.7;

/** Metres that a swimmer's head keeps from the side of what they can climb onto, and across which they do. */
const SIDE_CLEARANCE = 0.12;
const CLIMB_REACH = 0.15;

const direction = new V();
const surface = new V();
const origin = new V();
const start = new V();
const end = new V();

/** Metres of water above the ground at the character's position. */
export const waterDepth = ({ world, pos }: CharacterState): number =>
  world.waveHeight(pos.x, pos.z) - world.landingHeight(pos.x, pos.z, pos.y);

/** Whether the water at the character's position is too deep to stand. */
export function isDeep(character: CharacterState): boolean {
  const { world, pos } = character;
  // On dry land, the terrain is enough to know.
  const overTerrain = world.waveHeight(pos.x, pos.z) - world.map.heightAt(pos.x, pos.z);
  return overTerrain > CHARACTER.swimDepth && waterDepth(character) > CHARACTER.swimDepth;
}

export function enterWater(character: CharacterState): void {
  character.setState('swim');
  character.vel.set(0, 0, 0);
  takeSwimReserve(character);
  splash(character);
}

export function splash({ world, pos }: CharacterState): void {
  world.effects.burst(surface.set(pos.x, world.waveHeight(pos.x, pos.z), pos.z), 'splash', 14, 2, 4);
}

export function swim(character: CharacterState, dt: number): void {
  const { world, pos, moveVel } = character;
  moveVector(character.input, character.yaw, direction);
  character.moving = direction.lengthSq() > MIN_MOVE_LENGTH_SQ;
  let speed = character.body.swimSpeed;
  if (character.sprinting) speed *= SPRINT_SWIM;
  else if (character.aiming) speed *= AIM_SWIM;
  moveVel.copy(direction).multiplyScalar(speed);
  const count = substepCount(speed * dt, character.radius);
  origin.copy(pos);
  for (let n = 0; n < count; n++) stroke(character, dt / count);
  pos.y = world.waveHeight(pos.x, pos.z);
  if (character.moving) climbAhead(character, origin, dt);

  if (!(waterDepth(character) >= CHARACTER.standDepth)) {
    pos.y = world.landingHeight(pos.x, pos.z, pos.y);
    character.setState('ground');
    return;
  }
  const { moveDrain, idleDrain } = staminaPolicy(character).swim;
  const drain = character.moving ? moveDrain : idleDrain;
  character.stamina -= drain * dt;
  // Where swimming is free, nobody drowns from having sprinted before.
  if (drain > 0 && character.stamina <= 0) startDrowning(character);
}

/** Whether a swimmer is under something that a standing body would overlap, such as the planks of a jetty. */
function isCovered({ world, pos, bodyHeight, radius }: CharacterState): boolean {
  world.pushCircle(surface.copy(pos), radius, pos.y, pos.y + bodyHeight);
  return isFar(pos, surface, radius);
}

/** A move that is short enough to meet all obstacles. */
function stroke(character: CharacterState, dt: number): void {
  const { world, pos, moveVel, radius, bodyHeight } = character;
  start.copy(pos);
  end.copy(pos.addScaledVector(moveVel, dt));
  const limit = pushLimit(start, end, dt);
  // Those who got under a jetty would be thrown out to its edge. They only slide out of planks that are as low as they.
  const isUnderJetty = isCovered(character);
  world.pushOut(pos, isUnderJetty ? SWIMMING.top : bodyHeight, radius, undefined, limit);
  if (isUnderJetty && isFar(end, pos, radius)) limitPush(end.x, end.z, pos, Infinity, limit);
}

/**
 * Moves a swimmer onto what begins just ahead and is low enough, or else away from its side, but no further from where the
 * step began than a move and a slide.
 */
function climbAhead(character: CharacterState, from: V, dt: number): void {
  const { world, pos, moveVel } = character;
  const { x, z } = pos;
  pos.addScaledVector(direction, CLIMB_REACH);
  if (waterDepth(character) < 0 && hasRoomAshore(character)) return;
  pos.x = x;
  pos.z = z;
  world.pushCircle(pos, SIDE_CLEARANCE, pos.y, pos.y + SWIMMING.top);
  end.copy(from).addScaledVector(moveVel, dt);
  limitPush(x, z, pos, Infinity, pushLimit(from, end, dt));
}

/** Whether walls let a body stand on the ledge at its position, instead of pushing it back into the water. */
function hasRoomAshore({ world, pos, bodyHeight, radius, body }: CharacterState): boolean {
  surface.copy(pos).setY(world.landingHeight(pos.x, pos.z, pos.y));
  world.pushOut(surface, bodyHeight, radius, body.stepUp);
  return world.landingHeight(surface.x, surface.z, surface.y) >= world.waveHeight(surface.x, surface.z);
}

function startDrowning(character: CharacterState): void {
  character.stamina = 0;
  character.diedOn = 'water';
  character.causeOfDeath = { text: 'You drowned' };
  forgetBystander(character, undefined);
  character.setState('drown');
  character.world.onCharacterDied(character);
}

/** Kills the character once the drowning time is over. */
export function drown(character: CharacterState): void {
  if (character.stateT > CHARACTER.drownTime) character.setState('dead');
}
