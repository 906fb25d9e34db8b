import { wrapAngle } from '#core/math.ts';
import type { CharacterState, MovementState } from '../characters/characterState.ts';
import { regenerate } from '../characters/health.ts';
import { followBoat, rideBoat, walkOnDeck } from '../characters/movement/boats.ts';
import { updateLean } from '../characters/movement/lean.ts';
import { prepareMovement, stepMovement } from '../characters/movement/movementHost.ts';
import { regen } from '../characters/movement/stamina.ts';
import { drown, swim } from '../characters/movement/water.ts';
import { updateCrouch } from '../characters/pose/stances.ts';
import type { Attacker } from '../combat/combatWorld.ts';
import { updateSwing } from '../combat/weapons/melee.ts';
import { updateReload } from '../combat/weapons/reload.ts';

/** Radians. Larger yaws are wrapped. */
const MAX_UNWRAPPED_YAW = 1e4;

const movements: Readonly<Record<MovementState, (character: CharacterState, dt: number) => void>> = {
  ground: stepMovement,
  air: stepMovement,
  deck(character, dt) {
    walkOnDeck(character, dt);
    followBoat(character);
    regen(character, dt);
  },
  seat(character, dt) {
    rideBoat(character);
    followBoat(character);
    regen(character, dt);
  },
  swim,
  vehicle: regen,
  drown,
  dead() {},
};

/** Runs the animations of throws and shots down to 0. */
export function decayGestures(character: Pick<CharacterState, 'throwAnim' | 'fireAnim'>, dt: number): void {
  character.throwAnim = Math.max(0, character.throwAnim - 3 * dt);
  character.fireAnim = Math.max(0, character.fireAnim - 6 * dt);
}

/** Advances a character by one simulation step: timers, stance, healing and movement. */
export function stepCharacter(character: Attacker, dt: number): void {
  const { movementSeconds = dt } = character;
  character.movementSeconds = undefined;
  sanitizeViewAngles(character);
  if (movementSeconds > 0) changeStance(character, movementSeconds);
  character.shotDelay = character.cooldown > 0 ? Math.max(0, dt - character.cooldown) : 0;
  character.cooldown = Math.max(0, character.cooldown - dt);
  decayGestures(character, dt);
  updateReload(character, dt);
  updateSwing(character, dt);
  if (character.lookDirty) {
    character.lookDirty = false;
    character.world.presentation.lookChanged?.(character);
  }
  if (character.alive)
    regenerate(character, dt, character.maxHealth * (character.world.mode?.regenAbove ?? 0));
  if (movementSeconds > 0) move(character, movementSeconds);
  sanitizePosition(character);
}

/** The part of a step that a player's inputs decide, which client-side prediction repeats. */
export function moveCharacter(character: CharacterState, dt: number): void {
  changeStance(character, dt);
  move(character, dt);
}

function changeStance(character: CharacterState, dt: number): void {
  updateCrouch(character, dt);
  updateLean(character, dt);
  character.stateT += dt;
}

function move(character: CharacterState, dt: number): void {
  character.moving = false;
  character.moveVel.set(0, 0, 0);
  if (character.alive) {
    prepareMovement(character, dt);
  } else {
    character.sprinting = false;
    character.aimT = 0;
  }
  movements[character.state](character, dt);
}

/** Angles may come from the network. */
function sanitizeViewAngles(character: CharacterState): void {
  const { yaw, pitch } = character;
  if (!(Math.abs(yaw) < MAX_UNWRAPPED_YAW)) character.yaw = Number.isFinite(yaw) ? wrapAngle(yaw) : 0;
  if (!Number.isFinite(pitch)) character.pitch = 0;
}

/** Resets a non-finite position to the last hitbox position. */
function sanitizePosition(character: CharacterState): void {
  const { pos, vel, hitBase } = character;
  if (Number.isFinite(pos.x + pos.y + pos.z)) return;
  pos.copy(hitBase);
  vel.set(0, 0, 0);
  character.world.guard.report('The movement of a character', new Error('its position is no longer finite'));
}
