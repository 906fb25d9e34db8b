import type { Vector3Tuple } from '#core/vector.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { lathe, repeat, rod } from '../../geometry/solids.ts';

const CANE = 0.155;
const JOINT = 0.035;
/** Of a post. */
const SIDES = 7;

/** A thick upright cane with its joints. */
export function post(shape: Shape, at: Vector3Tuple, height: number, radius = 0.08): void {
  const [x, y, z] = at;
  rod(shape, at, [x, y + height, z], [radius, radius * 0.85], SIDES, lit('straw', 0, height, 0.7, 1));
  const ring = radius * 1.22;
  repeat(Math.round(height / 0.55), 0.35, height - 0.25, (joint) =>
    lathe(
      shape,
      [x, y + joint, z],
      [
        [ring, 0],
        [ring * 0.92, 0.045],
      ],
      SIDES,
      'ochre',
    ),
  );
}

/** A wall of upright canes that faces +Z; its bottom centre is at `at`. */
export function caneWall(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [width, height]: readonly [width: number, height: number],
): void {
  const count = Math.round(width / CANE);
  const radius = width / count / 2;
  repeat(count, x - width / 2 + radius, x + width / 2 - radius, (middle) => {
    const shade = 0.72 + shape.random() * 0.28;
    const joint = y + height * (0.25 + shape.random() * 0.5);
    halfRound(shape, [middle, y, z], height, radius, (_x, level) =>
      Math.min(shade, 0.55 + (0.45 * (level - y)) / height),
    );
    halfRound(shape, [middle, joint, z], JOINT, radius * 1.12, 0.55);
  });
}

/** The front half of a cane. */
function halfRound(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  height: number,
  radius: number,
  shade: number | ((x: number, y: number) => number),
): void {
  const sides = 2;
  const around = (side: number) => {
    const angle = (side / sides - 0.5) * Math.PI;
    return [Math.sin(angle), Math.cos(angle)] as const;
  };
  for (let side = 0; side < sides; side++) {
    const [[ax, az], [bx, bz]] = [around(side), around(side + 1)];
    const [left, right] = [
      [x + ax * radius, z + az * radius],
      [x + bx * radius, z + bz * radius],
    ] as const;
    shape.face(
      [
        [left[0], y, left[1]],
        [right[0], y, right[1]],
        [right[0], y + height, right[1]],
        [left[0], y + height, left[1]],
      ],
      { color: 'straw', shade },
      [
        [ax, 0, az],
        [bx, 0, bz],
        [bx, 0, bz],
        [ax, 0, az],
      ],
    );
  }
}
