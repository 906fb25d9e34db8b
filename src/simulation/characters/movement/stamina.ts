import { CHARACTER } from '#content/stock/character.ts';
import type { CharacterState, MovementState } from '../characterState.ts';
import { DEFAULT_STAMINA, type StaminaPolicy, staminaPolicyFor } from './staminaPolicy.ts';

export function staminaPolicy({ world }: CharacterState): StaminaPolicy {
  try {
    return staminaPolicyFor(world.modeClass);
  } catch (failure) {
    world.guard.report('The stamina of the mode', failure);
    return DEFAULT_STAMINA;
  }
}

/** Jumping off a deck is how a character leaves a boat, so it is free and always allowed. */
const jumpCounts = (policy: StaminaPolicy, from: MovementState): boolean => policy.enabled && from !== 'deck';

export function canAffordJump(character: CharacterState, policy = staminaPolicy(character)): boolean {
  if (!jumpCounts(policy, character.state)) return true;
  const { cost, minimum, whenExhausted } = policy.jump;
  return (whenExhausted || !character.exhausted) && character.stamina >= Math.max(minimum, cost);
}

/** Charges stamina for a jump that began in the state `from`. */
export function spendJump(character: CharacterState, policy: StaminaPolicy, from: MovementState): void {
  const { cost } = policy.jump;
  if (!jumpCounts(policy, from) || cost <= 0) return;
  character.stamina = Math.max(0, character.stamina - cost);
  character.staminaIdle = 0;
  if (character.stamina === 0) character.exhausted = true;
}

/** Seconds for which everybody can swim, however exhausted. */
const SWIM_RESERVE_SECONDS = 5;

const swimReserve = ({ swim }: StaminaPolicy): number =>
  Math.min(CHARACTER.stamina, SWIM_RESERVE_SECONDS * swim.moveDrain);

/** Gives a character who enters the water exhausted enough stamina to turn back, once until it has rested. */
export function takeSwimReserve(character: CharacterState): void {
  const reserve = swimReserve(staminaPolicy(character));
  if (character.tookSwimReserve || character.stamina >= reserve) return;
  character.stamina = reserve;
  character.tookSwimReserve = true;
}

/** Regenerates stamina at rest. */
export function regen(character: CharacterState, dt: number): void {
  const policy = staminaPolicy(character);
  const { enabled, sprint, jump } = policy;
  if (enabled && character.sprinting) return;
  if (character.state === 'air' && !jump.airRest) return;
  if (character.staminaIdle < sprint.regenDelay) return;
  character.stamina = Math.min(CHARACTER.stamina, character.stamina + sprint.regen * dt);
  if (character.stamina >= swimReserve(policy)) character.tookSwimReserve = false;
}
