import {
  BoxGeometry,
  type BufferGeometry,
  ConeGeometry,
  CylinderGeometry,
  IcosahedronGeometry,
} from '#scene/three.ts';

/** Nine floats per triangle, wound counter-clockwise as seen from outside. */
type Triangles = Float32Array;

/** The non-indexed positions of a three.js geometry; other attributes are dropped. */
function verticesOf(geometry: BufferGeometry): Triangles {
  const position = (geometry.index ? geometry.toNonIndexed() : geometry).getAttribute('position');
  return Float32Array.from(position.array);
}

/** A ridge along z over a base of 1 by 1. */
function roof(): Triangles {
  const ridgeFront = [0, 0.5, 0.5];
  const ridgeBack = [0, 0.5, -0.5];
  const leftFront = [-0.5, -0.5, 0.5];
  const leftBack = [-0.5, -0.5, -0.5];
  const rightFront = [0.5, -0.5, 0.5];
  const rightBack = [0.5, -0.5, -0.5];
  return Float32Array.from(
    [
      [leftFront, rightFront, ridgeFront],
      [rightBack, leftBack, ridgeBack],
      [leftBack, leftFront, ridgeFront],
      [leftBack, ridgeFront, ridgeBack],
      [rightFront, rightBack, ridgeBack],
      [rightFront, ridgeBack, ridgeFront],
      [leftBack, rightBack, rightFront],
      [leftBack, rightFront, leftFront],
    ].flat(2),
  );
}

/** An arch over x −1 to 1, lying along z, open below. */
function halfCylinder(): Triangles {
  const segments = 10;
  const vertices: number[] = [];
  for (let segment = 0; segment < segments; segment++) {
    const from = (segment / segments) * Math.PI;
    const to = ((segment + 1) / segments) * Math.PI;
    const x0 = Math.cos(from);
    const y0 = Math.sin(from);
    const x1 = Math.cos(to);
    const y1 = Math.sin(to);
    vertices.push(x0, y0, 0.5, x0, y0, -0.5, x1, y1, -0.5);
    vertices.push(x0, y0, 0.5, x1, y1, -0.5, x1, y1, 0.5);
    vertices.push(0, 0, 0.5, x0, y0, 0.5, x1, y1, 0.5);
    vertices.push(0, 0, -0.5, x1, y1, -0.5, x0, y0, -0.5);
  }
  return Float32Array.from(vertices);
}

/** A square that faces +z. */
function panel(): Triangles {
  return Float32Array.of(
    ...[-0.5, -0.5, 0, 0.5, -0.5, 0, 0.5, 0.5, 0],
    ...[-0.5, -0.5, 0, 0.5, 0.5, 0, -0.5, 0.5, 0],
  );
}

const generators = {
  box: () => verticesOf(new BoxGeometry(1, 1, 1)),
  cyl: () => verticesOf(new CylinderGeometry(1, 1, 1, 8)),
  cyl6: () => verticesOf(new CylinderGeometry(1, 1, 1, 6)),
  cone: () => verticesOf(new ConeGeometry(1, 1, 7)),
  ico: () => verticesOf(new IcosahedronGeometry(1, 0)),
  ball: () => verticesOf(new IcosahedronGeometry(1, 1)),
  panel,
  roof,
  halfcyl: halfCylinder,
  disc: () => verticesOf(new CylinderGeometry(1, 1, 1, 16)),
} satisfies Record<string, () => Triangles>;

/** Box, panel and roof have an edge of 1; the round shapes have a radius of 1. Cylinders and cones stand 1 high. */
export type ShapeKind = keyof typeof generators;

const cache = new Map<ShapeKind, Triangles>();

/** The vertices of a unit shape, generated on first use and cached. */
export function unitShape(kind: ShapeKind): Triangles {
  const known = cache.get(kind);
  if (known) return known;
  if (!Object.hasOwn(generators, kind)) throw new Error(`No shape is called "${kind}"`);
  const triangles = generators[kind]();
  cache.set(kind, triangles);
  return triangles;
}
