import { IcosahedronGeometry } from '#scene/three.ts';
import { shadeHex } from '../colors.ts';
import { block } from '../solids.ts';
import { Workpiece } from '../workpiece.ts';

/** What nobody gave a shape: something wrapped up and tied. */
export const parcel = (color: number): Workpiece =>
  new Workpiece()
    .add(block(300, 110, 230, 14), color)
    .add(block(304, 114, 22, 3), shadeHex(color, 0.6), 0, 0, -20)
    .add(block(22, 114, 234, 3), shadeHex(color, 0.6), 40)
    .add(block(34, 12, 34, 4), shadeHex(color, 0.45), 40, 58, -20);

/** Three stones, as one picks them up. */
export function stones(color: number): Workpiece {
  const heap = new Workpiece();
  const stone = (radius: number, x: number, y: number, z: number, turn: number) =>
    heap.add(
      { faces: new IcosahedronGeometry(radius / 1000).scale(1.15, 0.85, 1) },
      color,
      x,
      y,
      z,
      turn,
      turn * 2,
    );
  stone(62, -40, 0, 12, 0.4);
  stone(48, 52, -8, 30, 1.1);
  stone(42, 18, -12, -54, 2.2);
  return heap;
}
