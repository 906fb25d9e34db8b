import { CHARACTER } from '#content/stock/character.ts';
import { wrapAngle } from '#core/math.ts';
import { prepareMovement, stepMovement } from '../controls/movementHost.ts';
import { rideBoat, walkOnDeck } from './boats.ts';
import { updateLean } from './lean.ts';
import type { MovementState, Person } from './person.ts';
import { regen } from './stamina.ts';
import { updateCrouch } from './stances.ts';
import { drown, swim } from './water.ts';

/** Radians: more turns than anybody makes. */
const ABSURD_YAW = 1e4;
/** Seconds that who died in the water can still be seen. */
const SINKS_FROM_SIGHT = 4;

const movements: Readonly<Record<MovementState, (person: Person, dt: number) => void>> = {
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
    if (diedOn === 'water' && stateT > SINKS_FROM_SIGHT) model.group.visible = false;
  },
};

/** Everything that a character does in one step of the world, by itself and as its input asks. */
export function stepCharacter(person: Person, dt: number): void {
  keepFacing(person);
  updateCrouch(person, dt);
  updateLean(person, dt);
  person.stateT += dt;
  person.cooldown = Math.max(0, person.cooldown - dt);
  person.throwAnim = Math.max(0, person.throwAnim - 3 * dt);
  person.fireAnim = Math.max(0, person.fireAnim - 6 * dt);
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
  keepInWorld(person);
}

function heal(person: Person, dt: number): void {
  person.sinceHurt += dt;
  const { sinceHurt, health, maxHealth, world } = person;
  if (sinceHurt > CHARACTER.healthRegenDelay && health > maxHealth * (world.mode?.regenAbove ?? 0)) {
    person.health = Math.min(maxHealth, health + CHARACTER.healthRegen * dt);
  }
}

/** Yaws come from the network too. */
function keepFacing(person: Person): void {
  const { yaw, pitch } = person;
  if (!(Math.abs(yaw) < ABSURD_YAW)) person.yaw = Number.isFinite(yaw) ? wrapAngle(yaw) : 0;
  if (!Number.isFinite(pitch)) person.pitch = 0;
}

/** Whoever was sent to no place at all is back where they could last be hit. */
function keepInWorld(person: Person): void {
  const { pos, vel, hitBase } = person;
  if (Number.isFinite(pos.x + pos.y + pos.z)) return;
  pos.copy(hitBase);
  vel.set(0, 0, 0);
  person.world.guard.report('The movement of a character', new Error('its position is no longer finite'));
}
