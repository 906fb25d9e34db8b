// Merges a stock character's tinted meshes with its hair and gear into one skinned geometry.
import type { CharacterDefinition } from '#content/characters/characterModels.ts';
import { Color, type MeshStandardMaterial, type SkinnedMesh } from '#scene/three.ts';
import { addBareLegs } from '../figure/bareBody.ts';
import { BUILDS, reshapeTo } from '../figure/build.ts';
import { addShorts } from '../figure/clothes.ts';
import {
  addGear,
  addHeadAndHair,
  addJacketSleeves,
  type CharacterLook,
  hasLongSleeves,
  wears,
} from '../figure/dress.ts';
import { SkinBuilder, type SkinGeometry } from '../figure/skinBuilder.ts';
import { type Traits, traitsOf } from '../figure/traits.ts';
import { HEADWEAR } from '../gear/gear.ts';

/** Pieces that take the place of the model's own collar, jacket and tie. */
const TOPS = new Set(['collar', 'jacket', 'hood', 'officerCoat', 'apron', 'vest', 'lightVest', 'heavyArmor']);

const tint = new Color();

/** @param parts the file's meshes, one for each material, already tinted for the look */
export function dressStock(
  { id, scale = 1 }: CharacterDefinition,
  parts: readonly SkinnedMesh[],
  look: CharacterLook,
  traits: Traits,
): SkinGeometry {
  const body = new SkinBuilder(reshapeTo(BUILDS[traits.build]));
  const { jacket, shirt, pants, shortPants, gloves } = look;
  const top = jacket ?? shirt;
  /** The materials whose meshes the look replaces. */
  const replaced = new Set<string>(wears(look, TOPS) ? ['ShirtTrim', 'Tie'] : []);
  if (traits !== traitsOf(id) || wears(look, HEADWEAR)) {
    replaced.add('Face');
    addHeadAndHair(body, look, traits);
  }
  if (top !== undefined && hasLongSleeves(look)) {
    replaced.add('ShirtSleeves');
    addJacketSleeves(body, look, top);
  }
  if (pants !== undefined && shortPants) {
    replaced.add('Pants');
    addBareLegs(body, traits.skin);
    addShorts(body, pants);
  }
  for (const { geometry, material } of parts) {
    const { name, color } = material as MeshStandardMaterial;
    if (replaced.has(name)) continue;
    if (name === 'Skin') tint.setHex(traits.skin);
    else if (name === 'Hands') tint.setHex(gloves ?? traits.skin);
    else tint.copy(color);
    body.addSkinned(geometry, tint, scale);
  }
  addGear(body, look);
  return body.build();
}
