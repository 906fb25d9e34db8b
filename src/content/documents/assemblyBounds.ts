import type { MutableVector3Tuple, Vector3Tuple } from '#core/vector.ts';
import { validateAssembly } from './assemblyCheck.ts';

export interface Box {
  readonly min: Vector3Tuple;
  readonly max: Vector3Tuple;
  readonly size: Vector3Tuple;
}

/** The axis-aligned bounding box of all parts, in the assembly's local space. */
export function assemblyBounds(assembly: unknown): Box {
  const min: MutableVector3Tuple = [Infinity, Infinity, Infinity];
  const max: MutableVector3Tuple = [-Infinity, -Infinity, -Infinity];
  for (const { definition, position, rotation } of validateAssembly(assembly).parts) {
    const halfExtent = rotatedHalfExtents(definition.size, rotation);
    for (const axis of [0, 1, 2] as const) {
      min[axis] = Math.min(min[axis], position[axis] - halfExtent[axis]);
      max[axis] = Math.max(max[axis], position[axis] + halfExtent[axis]);
    }
  }
  return { min, max, size: [max[0] - min[0], max[1] - min[1], max[2] - min[2]] };
}

/** Half extents of the axis-aligned bounding box of a rotated box. */
function rotatedHalfExtents([w, h, d]: Vector3Tuple, [x, y, z]: Vector3Tuple): Vector3Tuple {
  const [sx, sy, sz] = [Math.sin(x), Math.sin(y), Math.sin(z)];
  const [cx, cy, cz] = [Math.cos(x), Math.cos(y), Math.cos(z)];
  // The rows of the XYZ Euler rotation matrix.
  const halfExtent = (alongX: number, alongY: number, alongZ: number): number =>
    (Math.abs(alongX) * w + Math.abs(alongY) * h + Math.abs(alongZ) * d) / 2;
  return [
    halfExtent(cy * cz, cy * sz, sy),
    halfExtent(cx * sz + sx * sy * cz, cx * cz - sx * sy * sz, sx * cy),
    halfExtent(sx * sz - cx * sy * cz, sx * cz + cx * sy * sz, cx * cy),
  ];
}
