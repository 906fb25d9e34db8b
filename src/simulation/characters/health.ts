// How health changes, for characters of a world and for the Logic Workshop's test, which has none.
import { CHARACTER } from '#content/stock/character.ts';
import { assert, isWithin } from '#core/checks.ts';

export interface Mortal {
  readonly alive: boolean;
  readonly removed?: boolean;
  readonly maxHealth: number;
  health: number;
}

/** Validates an amount of health or damage. */
export function healthPoints(value: unknown): number {
  assert(isWithin(value, 0, Number.MAX_VALUE), 'Health amount must be finite and nonnegative');
  return value;
}

/** Returns the health gained; the dead gain none. */
export function heal(patient: Mortal, points: unknown): number {
  const healed = healthPoints(points);
  const before = patient.health;
  if (!patient.alive || patient.removed) return 0;
  patient.health = Math.max(before, Math.min(patient.maxHealth, before + healed));
  return patient.health - before;
}

/** Returns false for the dead. 0 kills. */
export function setHealth(character: Mortal & { die(): void }, points: number): boolean {
  if (!character.alive) return false;
  character.health = Math.min(points, character.maxHealth);
  if (character.health === 0) character.die();
  return true;
}

/** Call it for the living. Health returns by itself some time after a hit, while it is above `above`. */
export function regenerate(character: Mortal & { sinceHurt: number }, dt: number, above = 0): void {
  character.sinceHurt += dt;
  const { sinceHurt, health, maxHealth } = character;
  if (sinceHurt > CHARACTER.healthRegenDelay && health > above)
    character.health = Math.min(maxHealth, health + CHARACTER.healthRegen * dt);
}
