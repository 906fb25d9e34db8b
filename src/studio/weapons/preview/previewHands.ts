import { createWeaponHands } from '#client/camera/heldItem/weaponHands.ts';
import type { AuthoredGun, Grip } from '#content/projects/weapons/weaponProject.ts';
import { sameData } from '#core/plainData.ts';
import { Group, Mesh } from '#scene/three.ts';
import { tupleOf } from '#studio/shared/project/draftValues.ts';
import { disposeGeometries } from './previewModel.ts';

const gripOf = ({ position, rotation }: Grip): Grip => ({
  position: tupleOf(position),
  rotation: tupleOf(rotation),
});

/** See-through hands at a weapon's grips, rebuilt when those change. */
export class PreviewHands {
  readonly root = new Group();
  #grips: object | undefined;
  /** Kept across rebuilds, so that its shader stays compiled. */
  #material: Mesh['material'] | undefined;

  show(definition: AuthoredGun): void {
    const { primaryGrip, secondaryGrip } = definition.weapon;
    const grips = { primaryGrip: gripOf(primaryGrip), secondaryGrip: secondaryGrip && gripOf(secondaryGrip) };
    if (sameData(grips, this.#grips)) return;
    this.#grips = grips;
    const hands = createWeaponHands({ ...definition, kind: 'gun', weapon: grips }, { transparent: true });
    hands.traverse((node) => {
      if (!(node instanceof Mesh)) return;
      this.#material ??= node.material;
      node.material = this.#material;
    });
    disposeGeometries(this.root);
    this.root.clear().add(hands);
  }
}
