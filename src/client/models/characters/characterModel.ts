import type { V } from '#core/vector.ts';
import type { MeshStandardMaterial, Object3D } from '#scene/three.ts';
import type { CharacterModel as HeldModel } from '#simulation/characters/characterWorld.ts';
import type { Person } from '#simulation/characters/person.ts';
import type { CharacterLook } from './figure/dress.ts';
import type { BodyPoint, BodyPoints } from './motion/fallenBody.ts';
import type { PosedLimbs } from './pose.ts';

/**
 * Somebody's body as it is drawn: metres, the feet at 0, facing +Z. Whoever shows it places and turns `group`; what a
 * kind of body lacks is missing.
 */
export interface CharacterModel extends HeldModel, Partial<PosedLimbs> {
  readonly group: Object3D;
  /** Moves by itself in `updateAnimation`: nobody else bends or lowers it. */
  readonly animated?: boolean;
  /** A body of another kind than a person's: it is only placed and turned. */
  readonly bodyVisual?: boolean;
  /** In the colours of the body, for whatever stands in for it. */
  readonly materials?: Record<'skin' | 'shirt' | 'sleeves' | 'pants', MeshStandardMaterial>;
  setLook(look: CharacterLook): void;
  /** Wears the named pieces over a shirt of the first colour. */
  setGear?(names: readonly string[]): void;
  setHeld(model?: string, attachmentIds?: readonly string[], item?: object): void;
  /** Metres to the person's right. */
  setLean(amount: number): void;
  /** Keeps the gun where the simulation has it; call it every frame, drawn or not. */
  updateWeaponPose?(person: Person): void;
  /** Moves the body by `dt` seconds; `time` is the world's. */
  updateAnimation?(dt: number, person: Person, time: number): void;
  /** Where the body's points are, in the space of a parent. */
  ragdollPoints?(parent: Object3D): Record<BodyPoint, V>;
  /** Hands the drawn body over to whoever makes it fall, under the parent. */
  detachRagdoll?(parent: Object3D): { readonly group: Object3D; render(points: BodyPoints): void };
  dispose?(): void;
}
