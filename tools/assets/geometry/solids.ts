// Solid primitives. A position is the bottom centre; sizes are width (x), height (y), depth (z).
import type { Vector3Tuple } from '#core/vector.ts';
import { Vector3 } from '#scene/three.ts';
import { counterClockwise, cutRectangle, inset, type Point2, triangulate } from './outline.ts';
import type { Paint, Shape, Transform } from './shape.ts';

/**
 * In local axes, front is +Z, right is +X and top is +Y.
 */
export type Side = 'front' | 'back' | 'left' | 'right' | 'top' | 'bottom';

/**
 * The near cap lies at the low end of the sweep, the far cap at the high end.
 */
interface SweepOptions {
  /** Bevel width around the far cap. */
  readonly bevel?: number;
  /** Paint of the far cap. */
  readonly top?: Paint;
  /** Whether the near cap is drawn. */
  readonly bottom?: boolean;
}

/**
 * Joins two copies of an outline with side walls and closes them with caps. `place` maps outline
 * coordinates and a level to local space; `mirrored` must be true when that mapping flips
 * handedness, or the faces point inwards. `low` must be below `high` for the same reason.
 */
function sweep(
  shape: Shape,
  outline: readonly Point2[],
  [low, high]: Point2,
  place: (a: number, b: number, level: number) => Vector3Tuple,
  mirrored: boolean,
  paint: Paint,
  { bevel = 0, top = paint, bottom = true }: SweepOptions,
): void {
  const ring = counterClockwise(outline);
  const face = (corners: readonly Vector3Tuple[], with_: Paint) =>
    shape.face(mirrored ? corners.toReversed() : corners, with_);
  // Both rings need the same number of points, matched by index. `inset` keeps that, since it
  // moves each point without adding or dropping one.
  const band = (from: readonly Point2[], y0: number, to: readonly Point2[], y1: number) =>
    from.forEach((p, i) => {
      const next = (i + 1) % from.length;
      const [q = p, r = p, s = p] = [from[next], to[next], to[i]];
      face([place(...p, y0), place(...q, y0), place(...r, y1), place(...s, y1)], paint);
    });
  const cap = (of: readonly Point2[], level: number, paintOf: Paint, away: boolean) => {
    const { points, order } = triangulate(of);
    // `triangulate` returns counter-clockwise triangles, which face along the sweep. The near cap
    // needs the opposite winding, and so does a mirrored mapping; when both apply, they cancel
    // out.
    const wound = away !== mirrored ? order : order.map(([a, b, c]): [number, number, number] => [a, c, b]);
    shape.triangles(
      points.map((p) => place(...p, level)),
      wound,
      paintOf,
    );
  };
  // The bevel rises as far as it goes inwards: from 0 to 1 with a bevel of 0.1, the walls stop at
  // 0.9 and a sloping band leads to the inset ring at 1.
  const end = bevel > 0 ? inset(ring, bevel) : ring;
  band(ring, low, ring, high - bevel);
  if (bevel > 0) band(ring, high - bevel, end, high);
  cap(end, high, top, true);
  if (bottom) cap(ring, low, paint, false);
}

/** Extrudes a plan outline (x, z) from height y0 to y1. At ground level the bottom face is omitted. */
export function prism(
  shape: Shape,
  outline: readonly Point2[],
  y0: number,
  y1: number,
  paint: Paint,
  options: SweepOptions = {},
): void {
  // Placing (x, z) outlines with y as the level swaps two axes, hence `mirrored`. The options are
  // spread last, so a caller's `bottom` replaces the ground test.
  sweep(shape, outline, [y0, y1], (x, z, y) => [x, y, z], true, paint, {
    bottom: shape.isAboveGround([0, y0, 0]),
    ...options,
  });
}

/** Extrudes a front outline (x, y) from z0 to z1. */
export function extrude(
  shape: Shape,
  outline: readonly Point2[],
  z0: number,
  z1: number,
  paint: Paint,
  options: SweepOptions = {},
): void {
  sweep(shape, outline, [z0, z1], (x, y, z) => [x, y, z], false, paint, options);
}

export interface BoxOptions {
  /** Bevel width of the vertical and top edges. */
  readonly bevel?: number;
  /**
   * Paint of the top face; with a bevel, it covers only the flat part inside the sloping band.
   */
  readonly top?: Paint;
  /** Hidden faces to omit; on the ground the bottom is always omitted. */
  readonly without?: readonly Side[];
}

export function box(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [width, height, depth]: Vector3Tuple,
  paint: Paint,
  { bevel = 0, top = paint, without = [] }: BoxOptions = {},
): void {
  const underside = shape.isAboveGround([x, y, z]) && !without.includes('bottom');
  if (bevel > 0) {
    // The bevel cuts the four vertical edges here, and `prism` then slopes the top edge. At a
    // width and depth of 1 and a bevel of 0.1, the front edge runs from -0.4 to 0.4. The bevel
    // must stay below half the width and depth, or the outline crosses itself.
    const outline = cutRectangle(width, depth, bevel).map(([a, b]): Point2 => [x + a, z + b]);
    prism(shape, outline, y, y + height, paint, { bevel, top, bottom: underside });
    return;
  }
  const [x0, x1, y1, z0, z1] = [x - width / 2, x + width / 2, y + height, z - depth / 2, z + depth / 2];
  // Each face lists its corners counter-clockwise as seen from outside, because `Shape.face`
  // derives the normal from the winding.
  const faces: Record<Side, readonly Vector3Tuple[]> = {
    front: [
      [x0, y, z1],
      [x1, y, z1],
      [x1, y1, z1],
      [x0, y1, z1],
    ],
    back: [
      [x1, y, z0],
      [x0, y, z0],
      [x0, y1, z0],
      [x1, y1, z0],
    ],
    left: [
      [x0, y, z0],
      [x0, y, z1],
      [x0, y1, z1],
      [x0, y1, z0],
    ],
    right: [
      [x1, y, z1],
      [x1, y, z0],
      [x1, y1, z0],
      [x1, y1, z1],
    ],
    top: [
      [x0, y1, z1],
      [x1, y1, z1],
      [x1, y1, z0],
      [x0, y1, z0],
    ],
    bottom: [
      [x0, y, z0],
      [x1, y, z0],
      [x1, y, z1],
      [x0, y, z1],
    ],
  };
  for (const side of Object.keys(faces) as Side[]) {
    if (without.includes(side) || (side === 'bottom' && !underside)) continue;
    shape.face(faces[side], side === 'top' ? top : paint);
  }
}

interface LatheOptions {
  /** Flat instead of smooth shading. */
  readonly facets?: boolean;
}

/** Revolves a bottom-to-top profile of (radius, height) about the y axis; radius 0 closes an end. */
export function lathe(
  shape: Shape,
  at: Vector3Tuple,
  profile: readonly Point2[],
  sides: number,
  paint: Paint,
  { facets = false }: LatheOptions = {},
): void {
  // Starts at +Z and turns towards +X. The modulo lets the last side end on exactly the
  // coordinates where the first one began.
  const around = (i: number): Point2 => {
    const angle = ((i % sides) * 2 * Math.PI) / sides;
    return [Math.sin(angle), Math.cos(angle)];
  };
  const [ox, oy, oz] = at;
  profile.slice(1).forEach(([r1, y1], k) => {
    const [r0, y0] = profile[k] ?? [0, 0];
    // The slope turned by a quarter: (out, rise) is perpendicular to the profile segment and
    // points outwards when the profile goes up. A cone from (1, 0) to (0, 2) gives (2, 1).
    // `Shape.triangles` normalises it.
    const [out, rise] = [y1 - y0, r0 - r1];
    for (let i = 0; i < sides; i++) {
      const [ax, az] = around(i);
      const [bx, bz] = around(i + 1);
      const ring: [Vector3Tuple, Vector3Tuple][] = [
        [
          [ox + ax * r0, oy + y0, oz + az * r0],
          [ax * out, rise, az * out],
        ],
        [
          [ox + bx * r0, oy + y0, oz + bz * r0],
          [bx * out, rise, bz * out],
        ],
        [
          [ox + bx * r1, oy + y1, oz + bz * r1],
          [bx * out, rise, bz * out],
        ],
        [
          [ox + ax * r1, oy + y1, oz + az * r1],
          [ax * out, rise, az * out],
        ],
      ];
      // At radius 0 the two corners of that end coincide, so one is dropped and the quad becomes a
      // triangle.
      const corners = ring.filter((_, c) => (c !== 1 || r0 > 0) && (c !== 2 || r1 > 0));
      // A level segment is a flat ring whose normal comes from its winding: up where the radius
      // shrinks, down where it grows.
      const isSmooth = !facets && out !== 0;
      shape.face(
        corners.map(([corner]) => corner),
        paint,
        isSmooth ? corners.map(([, normal]) => normal) : undefined,
      );
    }
  });
}

/** The transform whose +Y points from one point to another. */
function along(from: Vector3Tuple, to: Vector3Tuple): { transform: Transform; length: number } {
  // Pitch tilts +Y towards +Z, and yaw then turns that towards the target. From the origin to (3,
  // 0, 4), the length is 5, the yaw atan2(3, 4) and the pitch π/2. The points must differ, since a
  // length of 0 makes the pitch NaN.
  const direction = new Vector3(to[0] - from[0], to[1] - from[1], to[2] - from[2]);
  const length = direction.length();
  const transform = {
    at: from,
    yaw: Math.atan2(direction.x, direction.z),
    pitch: Math.acos(direction.y / length),
  };
  return { transform, length };
}

/** An open-ended cylinder between two points, optionally tapered. */
export function rod(
  shape: Shape,
  from: Vector3Tuple,
  to: Vector3Tuple,
  radius: number | readonly [start: number, end: number],
  sides: number,
  paint: Paint,
): void {
  const [start, end] = typeof radius === 'number' ? [radius, radius] : radius;
  const { transform, length } = along(from, to);
  shape.within(transform, () =>
    lathe(
      shape,
      [0, 0, 0],
      [
        [start, 0],
        [end, length],
      ],
      sides,
      paint,
    ),
  );
}

/** A square bar between two points. */
export function beam(
  shape: Shape,
  from: Vector3Tuple,
  to: Vector3Tuple,
  [width, depth]: Point2,
  paint: Paint,
  options: BoxOptions = {},
): void {
  // Without roll, the width stays horizontal however the bar leans. The end at `from` counts as
  // the bottom of the box, so it is left out when it lies on the ground.
  const { transform, length } = along(from, to);
  shape.within(transform, () => box(shape, [0, 0, 0], [width, length, depth], paint, options));
}

/** A smooth-shaded tube along a path. */
export function tube(
  shape: Shape,
  path: readonly Vector3Tuple[],
  radius: number | ((part: number) => number),
  sides: number,
  paint: Paint,
): void {
  const points = path.map((point) => new Vector3(...point));
  // The part runs from 0 to 1 by point index, not by distance: five points give 0, 0.25, 0.5, 0.75
  // and 1. A radius function needs at least two points.
  const radiusAt = (i: number) => (typeof radius === 'number' ? radius : radius(i / (points.length - 1)));
  // Parallel transport: each ring's axes follow from the previous ring's, so the tube doesn't twist.
  let across = new Vector3(1, 0, 0);
  const rings = points.map((point, i) => {
    const direction = (points[i + 1] ?? point)
      .clone()
      .sub(points[i - 1] ?? point)
      .normalize();
    // An axis nearly parallel to the path would almost vanish in the projection below, so such a
    // path starts from Z instead.
    if (i === 0 && Math.abs(direction.x) > 0.9) across = new Vector3(0, 0, 1);
    // Removes the component along the path, so the axis is perpendicular again: (1, 0, 0) on a
    // direction of (0.6, 0.8, 0) becomes (0.8, -0.6, 0). The result carries over to the next
    // point, so the points must be visited in order.
    across = across.clone().addScaledVector(direction, -across.dot(direction)).normalize();
    const over = direction.clone().cross(across);
    return Array.from({ length: sides }, (_, k): [Vector3Tuple, Vector3Tuple] => {
      const angle = (k * 2 * Math.PI) / sides;
      const normal = across.clone().multiplyScalar(Math.cos(angle)).addScaledVector(over, Math.sin(angle));
      const corner = point.clone().addScaledVector(normal, radiusAt(i));
      return [corner.toArray(), normal.toArray()];
    });
  });
  rings.slice(1).forEach((ring, i) => {
    // `slice` shifted the indices by one, so `rings[i]` is the ring before `ring`.
    const before = rings[i] ?? ring;
    for (let k = 0; k < sides; k++) {
      const next = (k + 1) % sides;
      const corners = [before[k], before[next], ring[next], ring[k]].filter((corner) => corner !== undefined);
      shape.face(
        corners.map(([corner]) => corner),
        paint,
        corners.map(([, normal]) => normal),
      );
    }
  });
}

/** Calls `draw` at evenly spaced positions, including both ends. */
export function repeat(
  count: number,
  from: number,
  to: number,
  draw: (place: number, i: number) => void,
): void {
  // A single item goes in the middle, which also avoids dividing by 0. Three items from 0 to 4
  // land on 0, 2 and 4; a count of 0 draws nothing.
  for (let i = 0; i < count; i++)
    draw(count === 1 ? (from + to) / 2 : from + ((to - from) * i) / (count - 1), i);
}
