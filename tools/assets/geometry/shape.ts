import { mulberry32 } from '#core/random.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { Matrix3, Matrix4, Quaternion, Vector3 } from '#scene/three.ts';
import { type ColorName, colorColumn, type Surface } from '../palette/colors.ts';
import { paletteUv } from '../palette/image.ts';

/** Metres: +X to the right when looking at the front, +Y up, +Z out of the front. */

/** Brightness from 0 to 1; a function is evaluated for each vertex, in local space. */
export type Shade = number | ((x: number, y: number, z: number) => number);
export type Paint = ColorName | { readonly color: ColorName; readonly shade: Shade };

export interface Transform {
  readonly at?: Vector3Tuple;
  /** Radians about +Y: π/2 rotates the front from +Z to +X. */
  readonly yaw?: number;
  /** Radians about the local +X, applied after yaw. */
  readonly pitch?: number;
  /** Radians about the local +Z, applied last. */
  readonly roll?: number;
  /** A negative component mirrors. */
  readonly scale?: number | Vector3Tuple;
}

/** The vertex data of one material, welded where position, normal and UV match. */
interface SurfaceData {
  readonly position: number[];
  readonly normal: number[];
  readonly uv: number[];
  readonly index: number[];
}

const up = new Vector3(0, 1, 0);
const right = new Vector3(1, 0, 0);
const ahead = new Vector3(0, 0, 1);

function matrixOf({ at = [0, 0, 0], yaw = 0, pitch = 0, roll = 0, scale = 1 }: Transform): Matrix4 {
  const rotation = new Quaternion()
    .setFromAxisAngle(up, yaw)
    .multiply(new Quaternion().setFromAxisAngle(right, pitch))
    .multiply(new Quaternion().setFromAxisAngle(ahead, roll));
  const size = typeof scale === 'number' ? new Vector3(scale, scale, scale) : new Vector3(...scale);
  return new Matrix4().compose(new Vector3(...at), rotation, size);
}

/** A vertical shade gradient from `low` at height y0 to `high` at y1. */
export const lit = (color: ColorName, y0: number, y1: number, low = 0.75, high = 1): Paint => ({
  color,
  shade: (_x, y) => low + ((high - low) * (y - y0)) / (y1 - y0),
});

export const colorOf = (paint: Paint): ColorName => (typeof paint === 'string' ? paint : paint.color);

/** Collects the faces of one model. Parts are drawn by functions that take the shape as first argument. */
export class Shape {
  readonly surfaces = new Map<Surface, SurfaceData>();
  /** Seeded, so that a model is the same on every run. */
  readonly random: () => number;
  readonly #welded = new Map<string, number>();
  #matrix = new Matrix4();
  #normalMatrix = new Matrix3();
  #mirrored = false;

  constructor(seed = 1) {
    this.random = mulberry32(seed);
  }

  /** Applies the transform to everything that `build` draws; transforms nest. */
  within(transform: Transform, build: () => void): void {
    const [matrix, normalMatrix, mirrored] = [this.#matrix, this.#normalMatrix, this.#mirrored];
    this.#matrix = matrix.clone().multiply(matrixOf(transform));
    this.#normalMatrix = new Matrix3().getNormalMatrix(this.#matrix);
    this.#mirrored = this.#matrix.determinant() < 0;
    try {
      build();
    } finally {
      [this.#matrix, this.#normalMatrix, this.#mirrored] = [matrix, normalMatrix, mirrored];
    }
  }

  /** Adds a planar convex polygon with counter-clockwise winding. With per-vertex `normals` it is smooth-shaded. */
  face(vertices: readonly Vector3Tuple[], paint: Paint, normals?: readonly Vector3Tuple[]): void {
    const order = vertices.slice(2).map((_, i): [number, number, number] => [0, i + 1, i + 2]);
    this.triangles(vertices, order, paint, normals);
  }

  /** Adds coplanar triangles, or a smooth surface if `normals` are given. */
  triangles(
    vertices: readonly Vector3Tuple[],
    order: readonly (readonly [number, number, number])[],
    paint: Paint,
    normals?: readonly Vector3Tuple[],
  ): void {
    const color = colorOf(paint);
    const shade = typeof paint === 'string' ? 1 : paint.shade;
    const { surface } = colorColumn(color);
    const transformed = vertices.map((vertex) => new Vector3(...vertex).applyMatrix4(this.#matrix));
    const flat = normals ? undefined : this.#normalOf(transformed, order);
    if (!normals && !flat) return;
    const indices = vertices.map((vertex, i) => {
      const own = normals?.[i];
      const normal = own ? new Vector3(...own).applyMatrix3(this.#normalMatrix).normalize() : flat;
      const level = typeof shade === 'number' ? shade : shade(...vertex);
      return this.#vertex(surface, transformed[i] ?? up, normal ?? up, paletteUv(color, level));
    });
    const { index } = this.#surface(surface);
    for (const triangle of order) {
      const [a = 0, b = 0, c = 0] = triangle.map((i) => indices[i]);
      if (a === b || b === c || c === a) continue;
      if (this.#mirrored) index.push(a, c, b);
      else index.push(a, b, c);
    }
  }

  /** Whether a local point is above the ground, so that a face there can be seen from below. */
  isAboveGround(point: Vector3Tuple): boolean {
    return new Vector3(...point).applyMatrix4(this.#matrix).y > 0.001;
  }

  get triangleCount(): number {
    let count = 0;
    for (const { index } of this.surfaces.values()) count += index.length / 3;
    return count;
  }

  /** The normal of a planar face; undefined if it has no area. */
  #normalOf(
    transformed: readonly Vector3[],
    order: readonly (readonly [number, number, number])[],
  ): Vector3 | undefined {
    const sum = new Vector3();
    for (const [a, b, c] of order) {
      const [p = up, q = up, r = up] = [transformed[a], transformed[b], transformed[c]];
      sum.add(q.clone().sub(p).cross(r.clone().sub(p)));
    }
    if (sum.lengthSq() < 1e-14) return undefined;
    return sum.normalize().multiplyScalar(this.#mirrored ? -1 : 1);
  }

  #surface(surface: Surface): SurfaceData {
    let found = this.surfaces.get(surface);
    if (!found) {
      found = { position: [], normal: [], uv: [], index: [] };
      this.surfaces.set(surface, found);
    }
    return found;
  }

  #vertex(surface: Surface, at: Vector3, normal: Vector3, uv: readonly [number, number]): number {
    const into = this.#surface(surface);
    const key = `${surface} ${[at.x, at.y, at.z].map((n) => Math.round(n * 1e4))} ${[
      normal.x,
      normal.y,
      normal.z,
    ].map((n) => Math.round(n * 500))} ${uv.map((n) => Math.round(n * 4096))}`;
    const known = this.#welded.get(key);
    if (known !== undefined) return known;
    const number = into.position.length / 3;
    into.position.push(at.x, at.y, at.z);
    into.normal.push(normal.x, normal.y, normal.z);
    into.uv.push(uv[0], uv[1]);
    this.#welded.set(key, number);
    return number;
  }
}
