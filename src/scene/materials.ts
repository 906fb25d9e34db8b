// The flat-shaded materials shared by all procedural models. They are never mutated or disposed; code that tints or
// fades a model must give it its own materials.
import {
  BufferAttribute,
  type BufferGeometry,
  type Material,
  type Mesh,
  MeshStandardMaterial,
} from './three.ts';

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

/** Adds white vertex colours, so that a plain shape can use the shader program of the vertex-coloured models. */
export function withWhiteVertices<Shape extends BufferGeometry>(geometry: Shape): Shape {
  const { count } = geometry.getAttribute('position');
  geometry.setAttribute('color', new BufferAttribute(new Float32Array(count * 3).fill(1), 3));
  return geometry;
}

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
