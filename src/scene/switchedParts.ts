/*
 * Walks a model's whole tree and collects, in the order of the walk, meshes by material name; a
 * mesh with an array of materials never matches.
 */
import { type Mesh, MeshStandardMaterial, type Object3D } from './three.ts';

type Part = Mesh<Mesh['geometry'], MeshStandardMaterial>;

/** A model's meshes whose material has this name. */
export function partsOf(model: Object3D, name: 'bulb' | 'lever'): Part[] {
  const parts: Part[] = [];
  model.traverse((node) => {
    const { material } = node as Partial<Mesh>;
    if (material instanceof MeshStandardMaterial && material.name === name) parts.push(node as Part);
  });
  return parts;
}
