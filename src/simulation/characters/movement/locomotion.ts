// Sprinting, its stamina, and aiming. The server and client-side prediction run the same code.
import type { CharacterState } from '../characterState.ts';
import { staminaPolicy } from './stamina.ts';
import type { StaminaPolicy } from './staminaPolicy.ts';

/** Sprinting needs more forward input than this. */
export const SPRINT_INPUT_THRESHOLD = 0.3;
/** Default rate per second of the aim-down-sights blend. */
const AIM_SPEED = 12;

/** Updates the sprint state, its stamina drain and the aim blend. */
export function prepareLocomotion(character: CharacterState, dt: number): void {
  const policy = staminaPolicy(character);
  character.exhausted = policy.enabled && isExhausted(character, policy);
  character.sprinting = canSprint(character) && !isTiredSwimmer(character, policy);
  if (character.sprinting && policy.enabled) {
    character.stamina = Math.max(0, character.stamina - policy.sprint.drain * dt);
    character.staminaIdle = 0;
  } else if (character.state === 'air' && !policy.jump.airRest) {
    character.staminaIdle = 0;
  } else {
    character.staminaIdle += dt;
  }
  const { def } = character.item;
  const speed = (def.kind === 'gun' && def.aimSpeed) || AIM_SPEED;
  character.aimT += ((character.aiming ? 1 : 0) - character.aimT) * Math.min(1, dt * speed);
}

function isExhausted({ stamina, exhausted }: CharacterState, { sprint }: StaminaPolicy): boolean {
  const hasRecovered = stamina >= sprint.recoverAt && (stamina > 0 || sprint.drain === 0);
  return (exhausted || stamina <= 0) && !hasRecovered;
}

/** Swimmers drown without stamina, so sprinting must not use up the last of it. */
const isTiredSwimmer = ({ state, stamina }: CharacterState, { enabled, sprint }: StaminaPolicy): boolean =>
  enabled && state === 'swim' && stamina <= sprint.recoverAt;

function canSprint({ input, state, crouching, prone, exhausted, roleDef }: CharacterState): boolean {
  return (
    input.sprint &&
    input.moveY > SPRINT_INPUT_THRESHOLD &&
    !(crouching || input.crouch || prone > 0 || input.prone || input.aim) &&
    !exhausted &&
    !roleDef?.noSprint &&
    (state === 'ground' || state === 'deck' || state === 'swim')
  );
}
