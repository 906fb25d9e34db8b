import { CHARACTER } from '#content/stock/character.ts';
import { wrapAngle } from '#core/math.ts';
import type { CharacterState, MovementState } from '../characters/characterState.ts';
import { rideBoat, walkOnDeck } from '../characters/movement/boats.ts';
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
/** How long a body that died in water stays visible. */
const SUNK_BODY_VISIBLE_SECONDS = 4;

const movements: Readonly<Record<MovementState, (person: CharacterState, dt: number) => void>> = {
  ground: stepMovement,
  air: stepMovement,
  deck(person, dt) {
    walkOnDeck(person, dt);
    regen(person, dt);
  },
  seat(person, dt) {
    rideBoat(person);
    regen(person, dt);
  },
  swim,
  vehicle: regen,
  drown,
  dead({ diedOn, stateT, model }) {
    if (diedOn === 'water' && stateT > SUNK_BODY_VISIBLE_SECONDS) model.group.visible = false;
  },
};

/** Advances a character by one simulation step: timers, stance, healing and movement. */
export function stepCharacter(person: Attacker, dt: number): void {
  sanitizeViewAngles(person);
  updateCrouch(person, dt);
  updateLean(person, dt);
  person.stateT += dt;
  person.cooldown = Math.max(0, person.cooldown - dt);
  person.throwAnim = Math.max(0, person.throwAnim - 3 * dt);
  person.fireAnim = Math.max(0, person.fireAnim - 6 * dt);
  updateReload(person, dt);
  updateSwing(person, dt);
  if (person.lookDirty) {
    person.lookDirty = false;
    person.world.presentation.lookChanged?.(person);
  }
  person.moving = false;
  person.moveVel.set(0, 0, 0);
  if (person.alive) {
    prepareMovement(person, dt);
    heal(person, dt);
  } else {
    person.sprinting = false;
    person.aimT = 0;
  }
  movements[person.state](person, dt);
  sanitizePosition(person);
}

function heal(person: CharacterState, dt: number): void {
  person.sinceHurt += dt;
  const { sinceHurt, health, maxHealth, world } = person;
  if (sinceHurt > CHARACTER.healthRegenDelay && health > maxHealth * (world.mode?.regenAbove ?? 0)) {
    person.health = Math.min(maxHealth, health + CHARACTER.healthRegen * dt);
  }
}

/** Angles may come from the network. */
function sanitizeViewAngles(person: CharacterState): void {
  const { yaw, pitch } = person;
  if (!(Math.abs(yaw) < MAX_UNWRAPPED_YAW)) person.yaw = Number.isFinite(yaw) ? wrapAngle(yaw) : 0;
  if (!Number.isFinite(pitch)) person.pitch = 0;
}

/** Resets a non-finite position to the last hitbox position. */
function sanitizePosition(person: CharacterState): void {
  const { pos, vel, hitBase } = person;
  if (Number.isFinite(pos.x + pos.y + pos.z)) return;
  pos.copy(hitBase);
  vel.set(0, 0, 0);
  person.world.guard.report('The movement of a character', new Error('its position is no longer finite'));
}
