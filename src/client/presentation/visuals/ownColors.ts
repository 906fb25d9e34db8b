import type { Workpiece } from '#client/models/items/workpiece.ts';
import { type BufferGeometry, Color, type Mesh, MeshStandardMaterial } from '#scene/three.ts';

/** Colours are shares of the material's; nothing can be had from a channel without light. */
const DARKEST = 0.004;

/**
 * Gives a piece a material of its own, of one colour, so that somebody can paint it over: whatever else is in it changes
 * along. The piece looks as it was made.
 */
export function paintable(
  piece: Workpiece,
  color: number,
  roughness: number,
): Mesh<BufferGeometry, MeshStandardMaterial> {
  const mesh = piece.build();
  const material = new MeshStandardMaterial({ color, roughness, vertexColors: true, flatShading: true });
  const channels = new Color(color).toArray().map((channel) => Math.max(channel, DARKEST));
  const colors = mesh.geometry.getAttribute('color').array as Float32Array;
  colors.forEach((value, i) => {
    colors[i] = value / (channels[i % 3] ?? 1);
  });
  mesh.material = material;
  return mesh;
}
