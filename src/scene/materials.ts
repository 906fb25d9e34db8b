// The flat-shaded materials that all models made from code share. They live as long as the window: nobody changes
// or releases them, and whoever must tint or fade a model gives it materials of its own.
import { type Material, type Mesh, MeshStandardMaterial } from './three.ts';

const materials = new Map<number, MeshStandardMaterial>();

/** The shared material of a colour, 0xRRGGBB. */
export function mat(color: number): MeshStandardMaterial {
  let material = materials.get(color);
  if (!material) {
    material = new MeshStandardMaterial({ color, flatShading: true, roughness: 0.9 });
    materials.set(color, material);
  }
  return material;
}

/** The material of models whose colours stand in their geometry. */
export const vertexColorMat = new MeshStandardMaterial({
  vertexColors: true,
  flatShading: true,
  roughness: 0.9,
});

/** Whether models share a material, so that none of them releases it. */
export const isSharedMaterial = (material: Material): boolean =>
  material === vertexColorMat ||
  (material instanceof MeshStandardMaterial && materials.get(material.color.getHex()) === material);

/** Lets a mesh cast and receive shadows, and hands it back. */
export function shade<Shaded extends Mesh>(mesh: Shaded): Shaded {
  mesh.castShadow = true;
  mesh.receiveShadow = true;
  return mesh;
}
