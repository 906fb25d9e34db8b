import { Color, type Material } from '#scene/three.ts';
import type { CharacterLook } from '../figure/dress.ts';

function colorFor(material: string, { jacket, shirt, pants, shoes }: CharacterLook): number | undefined {
  if (material.startsWith('Shirt')) return jacket ?? shirt;
  if (material === 'Pants') return pants;
  return material === 'Shoes' ? shoes : undefined;
}

/** Returns a function that tints an actor's clothing materials; without a colour they keep the file's. */
export function clothingTint(materials: readonly Material[]): (look: CharacterLook) => void {
  const tintable = materials.flatMap((material) =>
    'color' in material && material.color instanceof Color
      ? [{ name: material.name, color: material.color, base: material.color.clone() }]
      : [],
  );
  return (look) => {
    for (const { name, color, base } of tintable) color.set(colorFor(name, look) ?? base);
  };
}
