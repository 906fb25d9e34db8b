// Chooses how a character holds the current item.
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { weaponView } from '#simulation/combat/weapons/gunView.ts';
import { swingOf } from './postures/holding.ts';

/** `long` and `short` are guns: both hands follow the gun by IK. */
export type Hold = 'long' | 'short' | 'blade' | 'case' | 'thing' | 'throw';

const CASES = new Set(['healTool']);
/** Activities during which the item is put away. */
const EMPTY_HANDED = new Set(['sit', 'phone', 'cower', 'hands']);

export function holdOf(character: CharacterState, activity: string | undefined): Hold | undefined {
  const { item, state, alive, driving, throwAnim } = character;
  if (!alive || state === 'vehicle' || driving) return undefined;
  if (activity !== undefined && EMPTY_HANDED.has(activity)) return undefined;
  if (throwAnim > 0) return 'throw';
  const { def } = item;
  if (def.kind === 'gun') return weaponView(def).support ? 'long' : 'short';
  if (activity !== undefined || state === 'seat') return undefined;
  // Swimmers need their hands, except to strike.
  if (state === 'swim' && swingOf(character) < 0) return undefined;
  if (def.kind === 'melee') return 'blade';
  if (def.model === undefined) return undefined;
  return CASES.has(def.model) ? 'case' : 'thing';
}

export const isGunHold = (hold: Hold | undefined): boolean => hold === 'long' || hold === 'short';
