import type { V } from '#core/vector.ts';
import type { MeshStandardMaterial, Object3D } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import type { CharacterModel as HeldModel } from '#simulation/characters/characterWorld.ts';
import type { AnimationController } from './clips/animationController.ts';
import type { AnimationState } from './clips/animationState.ts';
import type { CharacterLook } from './figure/dress.ts';
import type { BodyPoint, BodyPoints } from './motion/ragdollPose.ts';
import type { PosedLimbs } from './pose.ts';

/**
 * A character's visual model: metres, feet at 0, facing +Z. The caller positions and rotates `group`; a body type omits
 * the members it doesn't support.
 */
export interface CharacterModel extends HeldModel, Partial<PosedLimbs> {
  readonly group: Object3D;
  /** Animates itself in `updateAnimation`; callers must not pose or lower it. */
  readonly animated?: boolean;
  /** The seed of a stock character's face, skin, hair and build. */
  readonly variation?: number;
  /** Only a model from the character library has clips. */
  readonly controller?: AnimationController;
  /** A non-humanoid body: callers only position and rotate it. */
  readonly bodyVisual?: boolean;
  /** In metres, of a body that may have low shoulders. */
  readonly shoulderHeight?: number;
  /** Materials in the body's colours, for substitute meshes. */
  readonly materials?: Record<'skin' | 'shirt' | 'sleeves' | 'pants', MeshStandardMaterial>;
  setLook(look: CharacterLook): void;
  /** Sets the named gear pieces, over a shirt of the initial colour. */
  setGear?(names: readonly string[]): void;
  setHeld(model?: string, attachmentIds?: readonly string[], item?: object): void;
  /** Metres to the character's right. */
  setLean(amount: number): void;
  /** Syncs the gun with the simulation's gun pose; call every frame, even when not rendered. */
  updateWeaponPose?(character: CharacterState): void;
  /** Advances the animation by `dt` seconds; `time` is world time. */
  updateAnimation?(dt: number, character: AnimationState, time: number): void;
  /** Initial ragdoll point positions, in the space of `parent`. */
  ragdollPoints?(parent: Object3D): Record<BodyPoint, V>;
  /** Reparents the body to `parent` and hands control to the caller's ragdoll. */
  detachRagdoll?(parent: Object3D): { readonly group: Object3D; render(points: BodyPoints): void };
  dispose?(): void;
}

/** The members of a humanoid model that depend on how its body is drawn. */
export type CharacterBody = Pick<CharacterModel, 'shoulderHeight'> &
  Required<
    Pick<
      CharacterModel,
      | 'setLook'
      | 'setHeld'
      | 'updateWeaponPose'
      | 'updateAnimation'
      | 'ragdollPoints'
      | 'detachRagdoll'
      | 'dispose'
    >
  >;
