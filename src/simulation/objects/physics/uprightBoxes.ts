// The upright boxes of which the map's solids consist, for things however they stand or lean.
import { OrientedRect } from '#core/orientedRect.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Matrix4, type Quaternion } from '#scene/three.ts';
import type { Solid } from '../../map/mapRecord.ts';

export type UprightBox = Pick<Solid, 'rect' | 'minY' | 'maxY'>;

export const AXES = [0, 1, 2] as const;
type Axis = (typeof AXES)[number];
/** The directions of a thing's own axes. */
export type Axes = readonly [V, V, V];
type Stance = readonly [across: Axis, up: Axis, ahead: Axis];

/** An object's own axes as it may stand: upright, or a panel on its edge and a beam on its end. */
export const STANCES: readonly Stance[] = [
  [0, 1, 2],
  [1, 0, 2],
  [0, 2, 1],
];

/** Metres along a slope. Steps of this length feel like one. */
const SLICE_LENGTH = 0.1;
const MAX_SLICES = 100;

const UP = new V(0, 1, 0);
const SIDES = [-0.5, 0.5] as const;
const matrix = new Matrix4();

export function axesOf(turn: Quaternion, out: Axes = [new V(), new V(), new V()]): Axes {
  matrix.makeRotationFromQuaternion(turn).extractBasis(...out);
  return out;
}

/** A box that stands. `size` are its extents along its own axes. */
export function uprightBox(
  { x, y, z }: V,
  size: Vector3Tuple,
  axes: Axes,
  [across, up, ahead]: Stance,
): UprightBox {
  const { x: ux, z: uz } = axes[ahead];
  return {
    rect: new OrientedRect(x, z, ux, uz, size[ahead] / 2, size[across] / 2),
    minY: y - size[up] / 2,
    maxY: y + size[up] / 2,
  };
}

/** The axis whose face is over the middle of a box. */
export function axisAbove([width, height, depth]: Vector3Tuple, [x, y, z]: Axes): Axis {
  const [toX, toY, toZ] = [width / Math.abs(x.y), height / Math.abs(y.y), depth / Math.abs(z.y)];
  if (toY <= toX && toY <= toZ) return 1;
  return toX < toZ ? 0 : 2;
}

/** The corners of a box, relative to its middle. */
export const cornersOf = (size: Vector3Tuple, axes: Axes): V[] =>
  AXES.reduce(
    (found, axis) =>
      found.flatMap((at) => SIDES.map((side) => at.clone().addScaledVector(axes[axis], side * size[axis]))),
    [new V()],
  );

/** Cuts a leaning box into upright ones, which are level across the slope of the face with the given normal. */
export function sliceBox(middle: V, size: Vector3Tuple, axes: Axes, normal: V): UprightBox[] {
  const yaw = Math.atan2(normal.x, normal.z);
  // With z along the slope.
  const corners = cornersOf(size, axes).map((corner) => corner.applyAxisAngle(UP, -yaw));
  const reach = Math.max(...corners.map(({ z }) => z));
  const count = Math.min(MAX_SLICES, Math.ceil((2 * reach) / SLICE_LENGTH));
  const length = (2 * reach) / count;
  return Array.from({ length: count }, (_, n) => {
    const along = (n + 0.5) * length - reach;
    const section = sectionAt(corners, along);
    const across = section.map(({ x }) => x);
    const heights = section.map(({ y }) => y);
    const [left, right] = [Math.min(...across), Math.max(...across)];
    const { x, z } = new V((left + right) / 2, 0, along).applyAxisAngle(UP, yaw);
    return {
      rect: OrientedRect.ofBox(middle.x + x, middle.z + z, right - left, length, yaw),
      minY: middle.y + Math.min(...heights),
      maxY: middle.y + Math.max(...heights),
    };
  });
}

/** Where the lines between the corners of a convex body pass a distance along z. */
function sectionAt(corners: readonly V[], distance: number): V[] {
  const near = corners.filter(({ z }) => z < distance);
  const far = corners.filter(({ z }) => z >= distance);
  return near.flatMap((a) => far.map((b) => a.clone().lerp(b, (distance - a.z) / (b.z - a.z))));
}
