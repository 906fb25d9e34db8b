import type { Vector3Like, Vector3Tuple } from '#core/vector.ts';

/** An oriented box. Zones with the same name form one. */
export interface Zone {
  readonly name: string;
  /** The centre. */
  readonly position: Vector3Like;
  /** Width, height and depth, in metres. */
  readonly size: Vector3Tuple;
  readonly yaw: number;
}

/** The boundary counts as inside. */
export function inZone({ position, size, yaw }: Zone, point: Vector3Like): boolean {
  const dx = point.x - position.x;
  const dz = point.z - position.z;
  const cos = Math.cos(yaw);
  const sin = Math.sin(yaw);
  return (
    Math.abs(dx * cos - dz * sin) <= size[0] / 2 &&
    Math.abs(point.y - position.y) <= size[1] / 2 &&
    Math.abs(dx * sin + dz * cos) <= size[2] / 2
  );
}
