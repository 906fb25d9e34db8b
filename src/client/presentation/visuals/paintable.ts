import { type BufferGeometry, Color, type Mesh, MeshStandardMaterial } from '#scene/three.ts';
import type { ItemMeshBuilder } from '../../models/meshBuilder/itemMeshBuilder.ts';

/** Vertex colours are divided by the material colour; this avoids dividing by zero. */
const MIN_CHANNEL = 0.004;

/**
 * Builds a mesh with its own material colour and vertex colours relative to it, so that recolouring tints every part.
 * Its initial appearance is unchanged.
 */
export function paintable(
  piece: ItemMeshBuilder,
  color: number,
  roughness: number,
): Mesh<BufferGeometry, MeshStandardMaterial> {
  const mesh = piece.build();
  const material = new MeshStandardMaterial({ color, roughness, vertexColors: true, flatShading: true });
  const channels = new Color(color).toArray().map((channel) => Math.max(channel, MIN_CHANNEL));
  const colors = mesh.geometry.getAttribute('color').array as Float32Array;
  colors.forEach((value, i) => {
    colors[i] = value / (channels[i % 3] ?? 1);
  });
  mesh.material = material;
  return mesh;
}
