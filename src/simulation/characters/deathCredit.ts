/** Seconds after a hit for which its attacker is credited with a death that nobody causes directly. */
export const CREDIT_SECONDS = 30;

/** What decides who is credited with a death. */
interface Victim<Fighter> {
  readonly world: { readonly time: number };
  readonly damagedBy?: ReadonlyMap<Fighter, { readonly t: number }>;
  lastAttacker?: Fighter | undefined;
}

/** The last attacker has no part in a suicide, nor in an accident long after their last hit. */
export function forgetBystander<Fighter>(character: Victim<Fighter>, killer: unknown): void {
  const { lastAttacker, damagedBy, world } = character;
  if (!lastAttacker || killer === lastAttacker) return;
  const hitAt = damagedBy?.get(lastAttacker)?.t ?? world.time;
  if (killer === character || world.time - hitAt > CREDIT_SECONDS) character.lastAttacker = undefined;
}
