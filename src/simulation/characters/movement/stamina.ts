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

export function canAffordJump(person: CharacterState, policy = staminaPolicy(person)): boolean {
  if (!jumpCounts(policy, person.state)) return true;
  const { cost, minimum, whenExhausted } = policy.jump;
  return (whenExhausted || !person.exhausted) && person.stamina >= Math.max(minimum, cost);
}

/** Charges stamina for a jump that began in the state `from`. */
export function spendJump(person: CharacterState, policy: StaminaPolicy, from: MovementState): void {
  const { cost } = policy.jump;
  if (!jumpCounts(policy, from) || cost <= 0) return;
  person.stamina = Math.max(0, person.stamina - cost);
  person.staminaIdle = 0;
  if (person.stamina === 0) person.exhausted = true;
}

/** Regenerates stamina at rest. */
export function regen(person: CharacterState, dt: number): void {
  const { enabled, sprint, jump } = staminaPolicy(person);
  if (enabled && person.sprinting) return;
  if (person.state === 'air' && !jump.airRest) return;
  if (person.staminaIdle < sprint.regenDelay) return;
  person.stamina = Math.min(CHARACTER.stamina, person.stamina + sprint.regen * dt);
}
