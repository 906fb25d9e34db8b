// The flat-shaded materials shared by all procedural models. They are never mutated or disposed; code that tints or
// fades a model must give it its own materials.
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

/** The shared material for vertex-coloured models. */
export const vertexColorMat = new MeshStandardMaterial({
  vertexColors: true,
  flatShading: true,
  roughness: 0.9,
});

/** Whether a material is shared, and so must not be disposed. */
export const isSharedMaterial = (material: Material): boolean =>
  material === vertexColorMat ||
  (material instanceof MeshStandardMaterial && materials.get(material.color.getHex()) === material);

/** Makes a mesh cast and receive shadows, and returns it. */
export function shade<Shaded extends Mesh>(mesh: Shaded): Shaded {
  mesh.castShadow = true;
  mesh.receiveShadow = true;
  return mesh;
}
