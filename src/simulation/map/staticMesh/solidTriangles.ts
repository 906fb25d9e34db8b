// A map's solid triangles in a BVH. Triangle indices are in BVH order unless noted.
import { V } from '#core/vector.ts';
import { TriangleTree } from '#scene/triangles/triangleTree.ts';
import type { MeshTriangle } from '../staticMeshes.ts';

/** The normal's y at the slope limit (about 53°): flatter triangles are floors, steeper ones walls. */
const MIN_FLOOR_NORMAL_Y = 0.6;

const FLOOR = 1;
const WALL = 2;

/** One solid mesh object. */
export interface SolidMesh {
  readonly id: string;
  readonly walkable: boolean;
  /** Nine floats per triangle, in world space. */
  readonly positions: Float32Array;
}

export class SolidTriangles {
  readonly tree: TriangleTree;
  readonly #kinds: Uint8Array;
  /** In source order: each triangle's mesh, and its lazily created record. */
  readonly #meshes: readonly SolidMesh[];
  readonly #meshOf: Uint32Array;
  readonly #rows: MeshTriangle[] = [];
  /** The vertices in source order. */
  readonly #corners: Float32Array;

  constructor(meshes: readonly SolidMesh[]) {
    const capacity = meshes.reduce((sum, { positions }) => sum + positions.length, 0);
    const corners = new Float32Array(capacity);
    const meshOf = new Uint32Array(capacity / 9);
    const kinds = new Uint8Array(capacity / 9);
    let count = 0;
    meshes.forEach(({ positions, walkable }, mesh) => {
      for (let at = 0; at < positions.length; at += 9) {
        const up = normalOf(positions, at, normal)?.y;
        if (up === undefined) continue;
        corners.set(positions.subarray(at, at + 9), count * 9);
        meshOf[count] = mesh;
        kinds[count] =
          (walkable && up >= MIN_FLOOR_NORMAL_Y ? FLOOR : 0) |
          (Math.abs(up) <= MIN_FLOOR_NORMAL_Y ? WALL : 0);
        count++;
      }
    });
    this.#corners = corners.subarray(0, count * 9);
    this.#meshes = meshes;
    this.#meshOf = meshOf;
    this.tree = new TriangleTree(this.#corners);
    this.#kinds = Uint8Array.from(this.tree.source, (source) => kinds[source] ?? 0);
  }

  get count(): number {
    return this.tree.source.length;
  }

  /** Writes the triangles near an upright cylinder between two heights into `out` and returns their count. */
  near(x: number, z: number, radius: number, from: number, to: number, out: number[]): number {
    return this.tree.within(x - radius, from, z - radius, x + radius, to, z + radius, out);
  }

  /** Whether the triangle is walkable. */
  isFloor(triangle: number): boolean {
    return ((this.#kinds[triangle] ?? 0) & FLOOR) !== 0;
  }

  /** Whether the triangle blocks movement. */
  isWall(triangle: number): boolean {
    return ((this.#kinds[triangle] ?? 0) & WALL) !== 0;
  }

  minY(triangle: number): number {
    const { corners } = this.tree;
    const at = triangle * 9;
    return Math.min(corners[at + 1] ?? 0, corners[at + 4] ?? 0, corners[at + 7] ?? 0);
  }

  maxY(triangle: number): number {
    const { corners } = this.tree;
    const at = triangle * 9;
    return Math.max(corners[at + 1] ?? 0, corners[at + 4] ?? 0, corners[at + 7] ?? 0);
  }

  meshId(triangle: number): string {
    return this.#meshes[this.#meshOf[this.tree.source[triangle] ?? 0] ?? 0]?.id ?? '';
  }

  /** A triangle's record, created on first use (few are ever needed) and cached. */
  row(triangle: number): MeshTriangle {
    return this.#rowAt(this.tree.source[triangle] ?? 0);
  }

  /** The records of all triangles, in source order. */
  rows(): readonly MeshTriangle[] {
    for (let sourceIndex = 0; sourceIndex < this.count; sourceIndex++) this.#rowAt(sourceIndex);
    return this.#rows;
  }

  #rowAt(sourceIndex: number): MeshTriangle {
    const known = this.#rows[sourceIndex];
    if (known) return known;
    const at = sourceIndex * 9;
    const corner = (from: number): V => new V().fromArray(this.#corners, at + from);
    const tri = { a: corner(0), b: corner(3), c: corner(6) };
    const mesh = this.#meshes[this.#meshOf[sourceIndex] ?? 0];
    const row: MeshTriangle = {
      tri,
      normal: normalOf(this.#corners, at, new V()) ?? new V(),
      id: mesh?.id ?? '',
      walkable: mesh?.walkable ?? false,
      minY: Math.min(tri.a.y, tri.b.y, tri.c.y),
      maxY: Math.max(tri.a.y, tri.b.y, tri.c.y),
    };
    this.#rows[sourceIndex] = row;
    return row;
  }
}

const normal = new V();
const second = new V();

/** The unit normal for counter-clockwise winding; undefined for a degenerate triangle. */
function normalOf(corners: Float32Array, at: number, target: V): V | undefined {
  const ax = corners[at] ?? 0;
  const ay = corners[at + 1] ?? 0;
  const az = corners[at + 2] ?? 0;
  target.set((corners[at + 3] ?? 0) - ax, (corners[at + 4] ?? 0) - ay, (corners[at + 5] ?? 0) - az);
  second.set((corners[at + 6] ?? 0) - ax, (corners[at + 7] ?? 0) - ay, (corners[at + 8] ?? 0) - az);
  const area = target.cross(second).length();
  return area > 0 && area < Infinity ? target.divideScalar(area) : undefined;
}
