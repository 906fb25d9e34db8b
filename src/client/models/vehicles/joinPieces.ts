import { PartBuilder } from '#scene/partBuilder.ts';
import { type BufferGeometry, Mesh, type MeshStandardMaterial, type Object3D } from '#scene/three.ts';
import { oarsOf } from './oars.ts';

/**
 * Draws the pieces of a stock boat as one mesh, except for the oars, which move. The pieces stay in their places, hidden,
 * for whoever looks for one there.
 */
export function joinPieces(boat: Object3D): void {
  const { left, right } = oarsOf({ group: boat })?.handles ?? {};
  const joined = new PartBuilder();
  for (const piece of boat.children) {
    if (!(piece instanceof Mesh) || piece === left?.parent || piece === right?.parent) continue;
    const { geometry, material, position, rotation } = piece as Mesh<BufferGeometry, MeshStandardMaterial>;
    const { x, y, z } = position;
    joined.add(geometry.clone(), material.color.getHex(), x, y, z, rotation.x, rotation.y, rotation.z);
    piece.visible = false;
  }
  boat.add(joined.build());
}
