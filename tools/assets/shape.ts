import { mulberry32 } from '#core/random.ts';
import { Matrix3, Matrix4, Quaternion, Vector3 } from '#scene/three.ts';
import { type ColorName, colorColumn, type Surface } from './palette/colors.ts';
import { palettePosition } from './palette/image.ts';

/** Metres: +X to the right of someone who looks at the front, +Y up, +Z out of the front. */
export type Point = readonly [x: number, y: number, z: number];

/** How much light a colour gets, 0 to 1; a function is asked for each corner, in the piece's own metres. */
export type Shade = number | ((x: number, y: number, z: number) => number);
export type Paint = ColorName | { readonly color: ColorName; readonly shade: Shade };

export interface Frame {
  readonly at?: Point;
  /** Radians about +Y: a quarter turn takes the front from +Z to +X. */
  readonly yaw?: number;
  /** Radians about the piece's own +X, after the yaw. */
  readonly pitch?: number;
  /** Radians about the piece's own +Z, last. */
  readonly roll?: number;
  /** A negative part mirrors. */
  readonly scale?: number | Point;
}

/** The corners of one material, welded where place, direction and colour agree. */
export interface Surfaces {
  readonly position: number[];
  readonly normal: number[];
  readonly uv: number[];
  readonly index: number[];
}

const up = new Vector3(0, 1, 0);
const right = new Vector3(1, 0, 0);
const ahead = new Vector3(0, 0, 1);

function matrixOf({ at = [0, 0, 0], yaw = 0, pitch = 0, roll = 0, scale = 1 }: Frame): Matrix4 {
  const turn = new Quaternion()
    .setFromAxisAngle(up, yaw)
    .multiply(new Quaternion().setFromAxisAngle(right, pitch))
    .multiply(new Quaternion().setFromAxisAngle(ahead, roll));
  const size = typeof scale === 'number' ? new Vector3(scale, scale, scale) : new Vector3(...scale);
  return new Matrix4().compose(new Vector3(...at), turn, size);
}

/** A run of light from `low` at the height y0 to `high` at y1. */
export const lit = (color: ColorName, y0: number, y1: number, low = 0.75, high = 1): Paint => ({
  color,
  shade: (_x, y) => low + ((high - low) * (y - y0)) / (y1 - y0),
});

export const colorOf = (paint: Paint): ColorName => (typeof paint === 'string' ? paint : paint.color);

/** Collects the faces of one model. Pieces are drawn by functions that take the shape first. */
export class Shape {
  readonly surfaces = new Map<Surface, Surfaces>();
  /** For what differs from piece to piece; the same numbers each time the model is made. */
  readonly random: () => number;
  readonly #welded = new Map<string, number>();
  #matrix = new Matrix4();
  #directions = new Matrix3();
  #mirrored = false;

  constructor(seed = 1) {
    this.random = mulberry32(seed);
  }

  /** Everything that `build` draws is placed in the frame; frames nest. */
  within(frame: Frame, build: () => void): void {
    const [matrix, directions, mirrored] = [this.#matrix, this.#directions, this.#mirrored];
    this.#matrix = matrix.clone().multiply(matrixOf(frame));
    this.#directions = new Matrix3().getNormalMatrix(this.#matrix);
    this.#mirrored = this.#matrix.determinant() < 0;
    try {
      build();
    } finally {
      [this.#matrix, this.#directions, this.#mirrored] = [matrix, directions, mirrored];
    }
  }

  /**
   * A flat convex face, its corners counter-clockwise for someone who sees it. With a direction for each corner
   * the light runs softly over the edges to faces that have the same ones.
   */
  face(corners: readonly Point[], paint: Paint, normals?: readonly Point[]): void {
    const order = corners.slice(2).map((_, i): [number, number, number] => [0, i + 1, i + 2]);
    this.triangles(corners, order, paint, normals);
  }

  /** Triangles of one plane (or of one soft surface, when each corner has a direction). */
  triangles(
    corners: readonly Point[],
    order: readonly (readonly [number, number, number])[],
    paint: Paint,
    normals?: readonly Point[],
  ): void {
    const color = colorOf(paint);
    const shade = typeof paint === 'string' ? 1 : paint.shade;
    const { surface } = colorColumn(color);
    const placed = corners.map((corner) => new Vector3(...corner).applyMatrix4(this.#matrix));
    const flat = normals ? undefined : this.#normalOf(placed, order);
    if (!normals && !flat) return;
    const numbers = corners.map((corner, i) => {
      const own = normals?.[i];
      const normal = own ? new Vector3(...own).applyMatrix3(this.#directions).normalize() : flat;
      const level = typeof shade === 'number' ? shade : shade(...corner);
      return this.#corner(surface, placed[i] ?? up, normal ?? up, palettePosition(color, level));
    });
    const { index } = this.#surface(surface);
    for (const triangle of order) {
      const [a = 0, b = 0, c = 0] = triangle.map((i) => numbers[i]);
      if (a === b || b === c || c === a) continue;
      if (this.#mirrored) index.push(a, c, b);
      else index.push(a, b, c);
    }
  }

  get triangleCount(): number {
    let count = 0;
    for (const { index } of this.surfaces.values()) count += index.length / 3;
    return count;
  }

  /** The direction of a flat face; none when it has no area. */
  #normalOf(
    placed: readonly Vector3[],
    order: readonly (readonly [number, number, number])[],
  ): Vector3 | undefined {
    const sum = new Vector3();
    for (const [a, b, c] of order) {
      const [p = up, q = up, r = up] = [placed[a], placed[b], placed[c]];
      sum.add(q.clone().sub(p).cross(r.clone().sub(p)));
    }
    if (sum.lengthSq() < 1e-14) return undefined;
    return sum.normalize().multiplyScalar(this.#mirrored ? -1 : 1);
  }

  #surface(surface: Surface): Surfaces {
    let found = this.surfaces.get(surface);
    if (!found) {
      found = { position: [], normal: [], uv: [], index: [] };
      this.surfaces.set(surface, found);
    }
    return found;
  }

  #corner(surface: Surface, at: Vector3, normal: Vector3, uv: readonly [number, number]): number {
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
