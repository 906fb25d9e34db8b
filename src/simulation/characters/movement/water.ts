// Entering deep water, swimming and drowning.
import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { MIN_MOVE_LENGTH_SQ, moveVector } from './moveVector.ts';
import { staminaPolicy } from './stamina.ts';
import { substepCount } from './substeps.ts';

/** Swim speed multipliers. */
const SPRINT_SWIM = 1.5;
const AIM_SWIM = 0.7;

const direction = new V();
const surface = new V();

/** Metres of water above the ground at the character's position. */
export const waterDepth = ({ world, pos }: CharacterState): number =>
  world.waveHeight(pos.x, pos.z) - world.groundHeight(pos.x, pos.z, pos.y);

export function enterWater(person: CharacterState): void {
  const { world, pos } = person;
  person.setState('swim');
  person.vel.set(0, 0, 0);
  world.effects.burst(surface.set(pos.x, world.waveHeight(pos.x, pos.z), pos.z), 'splash', 14, 2, 4);
}

export function swim(person: CharacterState, dt: number): void {
  const { world, pos, moveVel } = person;
  moveVector(person.input, person.yaw, direction);
  person.moving = direction.lengthSq() > MIN_MOVE_LENGTH_SQ;
  let speed = person.body.swimSpeed;
  if (person.sprinting) speed *= SPRINT_SWIM;
  else if (person.aiming) speed *= AIM_SWIM;
  moveVel.copy(direction).multiplyScalar(speed);
  const count = substepCount(speed * dt, person.radius);
  for (let n = 0; n < count; n++) {
    pos.addScaledVector(moveVel, dt / count);
    world.pushOut(pos, person.bodyHeight, person.radius);
  }
  pos.y = world.waveHeight(pos.x, pos.z);

  if (!(waterDepth(person) >= CHARACTER.standDepth)) {
    pos.y = world.groundHeight(pos.x, pos.z, pos.y);
    person.setState('ground');
    return;
  }
  const { moveDrain, idleDrain } = staminaPolicy(person).swim;
  person.stamina -= (person.moving ? moveDrain : idleDrain) * dt;
  if (person.stamina <= 0) startDrowning(person);
}

function startDrowning(person: CharacterState): void {
  person.stamina = 0;
  person.diedOn = 'water';
  person.setState('drown');
  person.world.onCharacterDied(person);
}

/** Kills and hides the character once the drowning time is over. */
export function drown(person: CharacterState): void {
  if (person.stateT <= CHARACTER.drownTime) return;
  person.setState('dead');
  person.model.group.visible = false;
}
