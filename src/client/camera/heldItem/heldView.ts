import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';

/** The viewmodel of one item, in camera space (metres; x right, y up, z back). */
export interface HeldView {
  readonly group: Object3D;
  /** Call when the item is selected. */
  onEquip?(): void;
  /** Animates the view; `t` is a running time in seconds. */
  update(character: CharacterState, t: number): void;
  /** A gun's: where its barrels end, in world space. */
  muzzles?(): V[];
}
