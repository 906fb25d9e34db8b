import type { CharacterState } from '#simulation/characters/characterState.ts';

/** What drives a character's animation. A `Character` is one; a preview passes a plain record. */
export interface AnimationState
  extends Pick<
    CharacterState,
    'state' | 'alive' | 'moving' | 'sprinting' | 'activity' | 'pitch' | 'lean' | 'throwAnim'
  > {
  readonly item: { readonly id?: string; readonly def: { readonly kind: string } };
  readonly crouch?: number;
  readonly prone?: number;
  readonly walkPhase?: number;
  readonly swing?: object | undefined;
  /** A replica's swing progress, 0 to 1; negative without a swing. */
  readonly swingPhase?: number;
  readonly healingTarget?: object | undefined;
}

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

/** Whether this is a character in a world, with a position, ground under its feet and a gun pose. */
export const isSimulated = (state: AnimationState): state is CharacterState => 'world' in state;

export const isSwinging = ({ swing, swingPhase = -1 }: AnimationState): boolean =>
  swing !== undefined || swingPhase >= 0;
