import type { AnimationState } from './animationState.ts';

/** The record that a preview passes for a standing character. */
export const STANDING: AnimationState = {
  state: 'ground',
  alive: true,
  moving: false,
  sprinting: false,
  pitch: 0,
  lean: 0,
  throwAnim: 0,
  item: { def: { kind: 'none' } },
};
