import { type AnimationState, STANDING } from '../../models/characters/clips/animationState.ts';

const action = (label: string, changes: Partial<AnimationState> = {}) => ({
  label,
  character: { ...STANDING, ...changes },
});

/** The preview's animations by clip, each with a character that plays that clip. */
export const WORKSHOP_ACTIONS = {
  idle: action('Standing'),
  walk: action('Walking', { moving: true }),
  run: action('Running', { moving: true, sprinting: true }),
  sit: action('Sitting', { activity: 'sit' }),
  jump: action('Jumping', { state: 'air' }),
  runningJump: action('Running jump', { state: 'air', moving: true }),
  punch: action('Punching', { swing: {} }),
  slash: action('Sword slash', { swing: {}, item: { id: 'knife', def: { kind: 'melee' } } }),
  clap: action('Clapping', { activity: 'clap' }),
  death: action('Death', { alive: false }),
};

export type WorkshopAction = keyof typeof WORKSHOP_ACTIONS;
