import type { AnimationKey } from '#content/characters/characterModels.ts';
import { V } from '#core/vector.ts';
import { shownYaw } from '../motion/shownYaw.ts';
import { type AnimationState, isSimulated, isSwinging } from './animationState.ts';

/** In m/s against the facing; strafing with a little of it still steps forwards. */
const BACKWARDS_SPEED = 0.5;

const velocity = new V();

/** The clip for a strike with the held item. */
export const strikeClip = ({ item: { id } }: AnimationState): AnimationKey =>
  id === 'knife' || id === 'katana' ? 'slash' : 'punch';

/** The clip that a character should show. */
export function characterAction(character: AnimationState, showsStrikes = true): AnimationKey {
  const { state, alive, moving, sprinting, activity, prone = 0 } = character;
  // There is no swim clip: the arm strokes are procedural.
  if (state === 'swim' || state === 'drown') return 'idle';
  if (!alive) return 'death';
  if (state === 'seat' || state === 'vehicle' || (!moving && activity === 'sit')) return 'sit';
  if (state === 'air') return moving ? 'runningJump' : 'jump';
  // Crawling is procedural, too. What leans forward would put the head into the ground.
  const lies = prone > 0.5;
  if (isSwinging(character) && !lies && showsStrikes) return strikeClip(character);
  if (!moving || lies) return activity === 'clap' ? 'clap' : 'idle';
  return sprinting ? 'run' : 'walk';
}

/** Whether a character walks or runs against the way that it faces. */
export function stepsBackwards(character: AnimationState): boolean {
  if (!isSimulated(character) || character.state !== 'ground' || !character.moving) return false;
  const yaw = shownYaw(character);
  const { x, z } = character.velocity(velocity);
  return x * Math.sin(yaw) + z * Math.cos(yaw) > BACKWARDS_SPEED;
}
