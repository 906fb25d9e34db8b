import type { AnimationKey } from '#content/characters/characterModels.ts';
import { type AnimationState, isSwinging } from './animationState.ts';

/** The clip that a character should show. */
export function characterAction(character: AnimationState): AnimationKey {
  const { state, alive, moving, sprinting, activity, item } = character;
  // There is no swim clip: the arm strokes are procedural.
  if (state === 'swim' || state === 'drown') return 'idle';
  if (!alive) return 'death';
  if (state === 'seat' || state === 'vehicle' || (!moving && activity === 'sit')) return 'sit';
  if (state === 'air') return moving ? 'runningJump' : 'jump';
  if (isSwinging(character)) return item.id === 'knife' || item.id === 'katana' ? 'slash' : 'punch';
  if (!moving) return activity === 'clap' ? 'clap' : 'idle';
  return sprinting ? 'run' : 'walk';
}
