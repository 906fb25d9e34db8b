/*
 * Models two generic pickups by chaining solids onto a fresh ItemMeshBuilder, which is returned
 * unbuilt, so a caller can still add to it before calling build().
 */
import { IcosahedronGeometry } from '#scene/three.ts';
import { shadeHex } from '../../meshBuilder/colors.ts';
import { ItemMeshBuilder } from '../../meshBuilder/itemMeshBuilder.ts';
import { block } from '../../meshBuilder/solids.ts';

/** The fallback model: a tied parcel. */
export const parcel = (color: number): ItemMeshBuilder =>
  new ItemMeshBuilder()
    .add(block(300, 110, 230, 14), color)
    .add(block(304, 114, 22, 3), shadeHex(color, 0.6), 0, 0, -20)
    .add(block(22, 114, 234, 3), shadeHex(color, 0.6), 40)
    .add(block(34, 12, 34, 4), shadeHex(color, 0.45), 40, 58, -20);

/** A small heap of three stones. */
export function stones(color: number): ItemMeshBuilder {
  const heap = new ItemMeshBuilder();
  // add converts the offsets to metres but takes faces as they are, so the radius is divided here.
  const stone = (radius: number, x: number, y: number, z: number, angle: number) =>
    heap.add(
      { faces: new IcosahedronGeometry(radius / 1000).scale(1.15, 0.85, 1) },
      color,
      x,
      y,
      z,
      angle,
      angle * 2,
    );
  // Smaller stones sit lower, which keeps the undersides roughly level.
  stone(62, -40, 0, 12, 0.4);
  stone(48, 52, -8, 30, 1.1);
  stone(42, 18, -12, -54, 2.2);
  return heap;
}
