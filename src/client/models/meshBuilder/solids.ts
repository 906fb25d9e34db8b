// Primitives for item models, in millimetres: along the item (front is −z), then up. Bevels are separate from faces so
// that they can be lighter, which keeps small items readable at a distance.
import type { Vector3Tuple } from '#core/vector.ts';
import { BufferAttribute, BufferGeometry, ShapeUtils, TorusGeometry, Vector2 } from '#scene/three.ts';

/** The points of a side profile, flattened: z, y, z, y, … */
export type Outline = readonly number[];
type Corner = readonly [z: number, y: number];

/** Finished geometry, in metres. */
export interface Solid {
  readonly faces: BufferGeometry;
  readonly edges?: BufferGeometry;
}

const MILLIMETRE = 0.001;

class Triangles {
  readonly #positions: number[] = [];

  /** Adds a planar convex polygon with counter-clockwise winding; degenerate triangles are skipped. */
  face(corners: readonly Vector3Tuple[], isFlipped = false): void {
    const first = corners[0];
    for (let i = 2; i < corners.length; i++) {
      const [before, last] = [corners[i - 1], corners[i]];
      if (
        !first ||
        !before ||
        !last ||
        isSame(first, before) ||
        isSame(before, last) ||
        isSame(last, first)
      ) {
        continue;
      }
      this.#add(first);
      this.#add(isFlipped ? last : before);
      this.#add(isFlipped ? before : last);
    }
  }

  #add([x, y, z]: Vector3Tuple): void {
    this.#positions.push(x * MILLIMETRE, y * MILLIMETRE, z * MILLIMETRE);
  }

  build(): BufferGeometry {
    const positions = new BufferAttribute(new Float32Array(this.#positions), 3);
    return new BufferGeometry().setAttribute('position', positions);
  }
}

const isSame = (a: Vector3Tuple, b: Vector3Tuple): boolean =>
  Math.abs(a[0] - b[0]) + Math.abs(a[1] - b[1]) + Math.abs(a[2] - b[2]) < 1e-4;

const cornersOf = (outline: Outline): Corner[] =>
  Array.from({ length: outline.length / 2 }, (_, i) => [outline[i * 2] ?? 0, outline[i * 2 + 1] ?? 0]);

const areaOf = (ring: readonly Corner[]): number =>
  ring.reduce((sum, [z, y], i) => {
    const [nextZ, nextY] = ring[(i + 1) % ring.length] ?? [z, y];
    return sum + (z * nextY - nextZ * y) / 2;
  }, 0);

/** Offsets every edge of a counter-clockwise polygon inward. */
function inset(ring: readonly Corner[], distance: number): Corner[] {
  return ring.map(([z, y], i) => {
    const [fromZ, fromY] = ring[(i + ring.length - 1) % ring.length] ?? [z, y];
    const [toZ, toY] = ring[(i + 1) % ring.length] ?? [z, y];
    const before = unit(z - fromZ, y - fromY);
    const after = unit(toZ - z, toY - y);
    // Mitre join, limited at very sharp corners.
    const [bendZ, bendY] = [-(before[1] + after[1]), before[0] + after[0]];
    const scale = (2 * distance) / Math.max(0.5, bendZ * bendZ + bendY * bendY);
    return [z + bendZ * scale, y + bendY * scale];
  });
}

const unit = (z: number, y: number): Corner => {
  const length = Math.hypot(z, y) || 1;
  return [z / length, y / length];
};

/** Extrudes a side profile to `width`, centred on x = 0, and bevels the edges of both caps. */
export function plate(outline: Outline, width: number, bevel: number, holes: readonly Outline[] = []): Solid {
  const faces = new Triangles();
  const edges = new Triangles();
  const half = width / 2;
  const flank = half - bevel;
  const rings = [outline, ...holes].map((corners, i) => {
    const ring = cornersOf(corners);
    return areaOf(ring) > 0 === i > 0 ? ring.toReversed() : ring;
  });
  const caps = rings.map((ring) => inset(ring, bevel));
  rings.forEach((ring, index) => {
    const cap = caps[index] ?? ring;
    ring.forEach(([z, y], i) => {
      const next = (i + 1) % ring.length;
      const [toZ, toY] = ring[next] ?? [z, y];
      const [inZ, inY] = cap[i] ?? [z, y];
      const [inToZ, inToY] = cap[next] ?? [z, y];
      const side = (x: number, innerX: number): Vector3Tuple[] => [
        [x, y, z],
        [innerX, inY, inZ],
        [innerX, inToY, inToZ],
        [x, toY, toZ],
      ];
      faces.face([
        [-flank, y, z],
        [flank, y, z],
        [flank, toY, toZ],
        [-flank, toY, toZ],
      ]);
      if (bevel <= 0) return;
      edges.face(side(flank, half));
      edges.face(side(-flank, -half), true);
    });
  });
  const corners = caps.flat();
  const [contour = [], ...inner] = caps.map((ring) => ring.map(([z, y]) => new Vector2(z, y)));
  for (const triangle of ShapeUtils.triangulateShape(contour, inner)) {
    const cap = (x: number): Vector3Tuple[] =>
      triangle.map((i) => {
        const [z, y] = corners[i] ?? [0, 0];
        return [x, y, z];
      });
    faces.face(cap(-half));
    faces.face(cap(half), true);
  }
  return { faces: faces.build(), edges: edges.build() };
}

/** A bevelled box centred on the origin. */
export function block(
  width: number,
  height: number,
  depth: number,
  bevel = Math.min(3, width / 4, height / 4, depth / 4),
): Solid {
  const faces = new Triangles();
  const edges = new Triangles();
  const half = [width / 2, height / 2, depth / 2] as const;
  /** A corner of the face across `axis`; the signs are those of the axis `first` and of the two after it. */
  const corner = (axis: number, first: number, ...signs: readonly [number, number, number]): Vector3Tuple => {
    const at = (i: number) => (signs[(i - first + 3) % 3] ?? 0) * ((half[i] ?? 0) - (i === axis ? 0 : bevel));
    return [at(0), at(1), at(2)];
  };
  const signs = [-1, 1] as const;
  for (const a of [0, 1, 2]) {
    const b = (a + 1) % 3;
    for (const sign of signs) {
      const face = [corner(a, a, sign, -1, -1), corner(a, a, sign, 1, -1)];
      faces.face([...face, corner(a, a, sign, 1, 1), corner(a, a, sign, -1, 1)], sign < 0);
      for (const side of signs) {
        const edge = [corner(a, a, sign, side, 1), corner(a, a, sign, side, -1)];
        edges.face([...edge, corner(b, a, sign, side, -1), corner(b, a, sign, side, 1)], sign * side < 0);
      }
    }
  }
  for (const x of signs) {
    for (const y of signs) {
      for (const z of signs) {
        edges.face(
          [0, 1, 2].map((axis) => corner(axis, 0, x, y, z)),
          x * y * z < 0,
        );
      }
    }
  }
  return { faces: faces.build(), edges: edges.build() };
}

/**
 * A surface of revolution about z, from a front-to-back profile: z, radius, z, radius, … Radius 0 closes an end.
 * Segments shorter than `edge` count as bevels.
 */
export function lathe(profile: readonly number[], sides = 8, edge = 4.5): Solid {
  const faces = new Triangles();
  const edges = new Triangles();
  const around = (radius: number, z: number, side: number): Vector3Tuple => {
    // Rotated so that a flat side is on top, for sights and rails.
    const angle = ((side + 0.5) / sides) * Math.PI * 2;
    return [Math.sin(angle) * radius, Math.cos(angle) * radius, z];
  };
  const rings = cornersOf(profile);
  rings.slice(1).forEach(([z, radius], i) => {
    const [fromZ, fromRadius] = rings[i] ?? [z, radius];
    const isEdge = Math.hypot(z - fromZ, radius - fromRadius) < edge && fromRadius > 0 && radius > 0;
    const into = isEdge ? edges : faces;
    for (let side = 0; side < sides; side++) {
      into.face([
        around(fromRadius, fromZ, side),
        around(radius, z, side),
        around(radius, z, side + 1),
        around(fromRadius, fromZ, side + 1),
      ]);
    }
  });
  return { faces: faces.build(), edges: edges.build() };
}

/** A cylinder along z with bevelled rims. */
export function rod(
  from: number,
  to: number,
  radius: number,
  sides = 8,
  bevel = Math.min(2, radius / 4),
): Solid {
  const inner = radius - bevel;
  return lathe([from, 0, from, inner, from + bevel, radius, to - bevel, radius, to, inner, to, 0], sides);
}

/** A disc facing the front. */
export const disc = (radius: number, sides = 8): Solid => lathe([0, 0, 0, radius], sides);

/** A wire ring around the z axis. */
export const hoop = (radius: number, thickness: number): Solid => ({
  faces: new TorusGeometry(radius * MILLIMETRE, (thickness / 2) * MILLIMETRE, 4, 10),
});

export const rect = (fromZ: number, fromY: number, toZ: number, toY: number): Outline => [
  ...[fromZ, fromY, toZ, fromY],
  ...[toZ, toY, fromZ, toY],
];

/** The outline of a path stroked with the given thickness. */
export function strap(path: Outline, thickness: number): Outline {
  const corners = cornersOf(path);
  const side = (sign: number) =>
    corners.map(([z, y], i): Corner => {
      const before = corners[i - 1] ?? [z, y];
      const after = corners[i + 1] ?? [z, y];
      const [alongZ, alongY] = unit(after[0] - before[0], after[1] - before[1]);
      return [z - (alongY * sign * thickness) / 2, y + (alongZ * sign * thickness) / 2];
    });
  return [...side(1), ...side(-1).toReversed()].flat();
}

/** Points along a circular arc; angle 0 points to the back, π/2 up. */
export const arc = ([z, y]: Corner, radius: number, from: number, to: number, steps: number): Outline =>
  Array.from({ length: steps + 1 }, (_, i) => {
    const angle = from + ((to - from) * i) / steps;
    return [z + Math.cos(angle) * radius, y + Math.sin(angle) * radius];
  }).flat();
