// What every humanoid model has apart from its body. It holds no meshes.
import { mat } from '#scene/materials.ts';
import { Group, Object3D } from '#scene/three.ts';
import type { CharacterModel } from './characterModel.ts';
import { BARE_LEGS, type CharacterLook } from './figure/dress.ts';
import type { Traits } from './figure/traits.ts';
import type { PosedLimbs } from './pose.ts';

export interface CharacterFrame
  extends PosedLimbs,
    Required<Pick<CharacterModel, 'group' | 'materials' | 'animated' | 'setLean'>> {
  readonly traits: Traits;
  /** Updates `materials` for a look. */
  recolor(look: CharacterLook): void;
}

function pivot(x: number, y: number): Object3D {
  const node = new Object3D();
  node.position.set(x, y, 0);
  return node;
}

export function characterFrame(traits: Traits): CharacterFrame {
  const { skin } = traits;
  const materials = { skin: mat(skin), shirt: mat(skin), sleeves: mat(skin), pants: mat(BARE_LEGS) };
  return {
    group: new Group(),
    traits,
    materials,
    animated: true,
    legL: pivot(0.12, 0.8),
    legR: pivot(-0.12, 0.8),
    armL: pivot(0.38, 1.45),
    armR: pivot(-0.38, 1.45),
    // `updateAnimation` reads the lean from the character.
    setLean: () => {},
    recolor({ shirt = skin, sleeves = skin, pants = BARE_LEGS }) {
      Object.assign(materials, { shirt: mat(shirt), sleeves: mat(sleeves), pants: mat(pants) });
    },
  };
}

/** The outfit of a new model. */
export const defaultLook = (shirt: number, gear: readonly string[]): CharacterLook => ({
  shirt,
  sleeves: shirt,
  pants: 0x3a3e49,
  shoes: 0x2a2a2a,
  pieces: gear.map((name) => ({ name })),
});
