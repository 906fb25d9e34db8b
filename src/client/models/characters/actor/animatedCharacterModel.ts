import { Color, type Material, type Object3D } from '#scene/three.ts';
import type { CharacterFrame } from '../characterFrame.ts';
import type { CharacterBody, CharacterModel } from '../characterModel.ts';
import type { AnimationController } from '../clips/animationController.ts';
import type { CharacterLook } from '../figure/dress.ts';
import type { CharacterBones } from '../library/characterBones.ts';
import type { CharacterInstance } from '../library/characterTemplate.ts';
import { createActor } from './actor.ts';
import { importedBody } from './importedBody.ts';
import { stockBody } from './stockBody.ts';

interface AnimatedCharacterModel extends Omit<CharacterModel, keyof CharacterBody>, CharacterBody {
  readonly modelId: string;
  readonly visual: Object3D;
  readonly controller: AnimationController;
  readonly bones: CharacterBones;
}

/** A model that draws one copy of a loaded character. Call `setLook` before it is first drawn. */
export function animatedCharacterModel(
  { traits, recolor, ...frame }: CharacterFrame,
  asset: CharacterInstance,
): AnimatedCharacterModel {
  const { group } = frame;
  const actor = createActor(asset);
  const { visual, controller, bones, materials } = actor;
  group.add(visual);
  const body = stockBody(group, actor, traits) ?? importedBody(group, actor);
  const tint = clothingTint(materials);
  let worn: CharacterLook = {};

  const setLook = (look: CharacterLook): void => {
    worn = look;
    recolor(look);
    tint(look);
    body.setLook(look);
  };
  return {
    ...frame,
    ...body,
    modelId: asset.def.id,
    visual,
    controller,
    bones,
    setLook,
    setGear: (names) => setLook({ ...worn, pieces: names.map((name) => ({ name })) }),
    dispose() {
      controller.dispose();
      body.dispose();
      for (const material of materials) material.dispose();
      visual.removeFromParent();
      group.removeFromParent();
    },
  };
}

/** Returns a function that tints an actor's clothing materials; without a colour they keep the file's. */
function clothingTint(materials: readonly Material[]): (look: CharacterLook) => void {
  const tintable = materials.flatMap((material) =>
    'color' in material && material.color instanceof Color
      ? [{ name: material.name, color: material.color, base: material.color.clone() }]
      : [],
  );
  return (look) => {
    for (const { name, color, base } of tintable) color.set(colorFor(name, look) ?? base);
  };
}

function colorFor(material: string, { jacket, shirt, pants, shoes }: CharacterLook): number | undefined {
  if (material.startsWith('Shirt')) return jacket ?? shirt;
  if (material === 'Pants') return pants;
  return material === 'Shoes' ? shoes : undefined;
}
