import type { V } from '#core/vector.ts';
import { callMode } from '../../callMode.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import type { HasMode, HasRandom } from '../../world.ts';

export interface HealingHooks {
  /** Called after every heal, with the health gained. */
  onHeal(healer: CharacterState, patient: CharacterState, amount: number): void;
  /** Called after a teammate received ammunition. */
  onResupply(giver: CharacterState, receiver: CharacterState): void;
}

/** What medics and role abilities need from their world. */
export interface HealingWorld extends HasMode<HealingHooks>, HasRandom {
  readonly characters: readonly CharacterState[];
  lineOfSight(from: V, to: V): boolean;
  /** The living teammates within a radius in metres, including the character itself. */
  teamNear(character: CharacterState, radius: number): readonly CharacterState[];
}

/** How long the HUD shows that a character is being healed. */
const HEALED_SECONDS = 0.3;

/** Restores up to `amount` health and calls the mode's hook. */
export function heal(
  world: HealingWorld,
  healer: CharacterState,
  patient: CharacterState,
  amount: number,
): void {
  const gained = Math.min(amount, patient.maxHealth - patient.health);
  if (!(gained > 0)) return;
  patient.health = Math.min(patient.maxHealth, patient.health + amount);
  patient.healedBy = healer;
  patient.healedT = HEALED_SECONDS;
  callMode(world, 'onHeal', healer, patient, gained);
}
