// Builds textured triangles, in metres, into a mesh object of a map document.
import type { MapObject } from '#content/documents/mapDocument.ts';
import { type MutableVector3Tuple, V, type Vector3Tuple } from '#core/vector.ts';

interface Run {
  readonly corners: Vector3Tuple[];
  readonly uv: number[];
}

/** Metres per texture repeat. */
const REPEAT = 2;

export class MeshBuilder {
  readonly #runs = new Map<string, Run>();

  /** A planar polygon, counter-clockwise from the front. UVs are continuous across coplanar faces. */
  face(material: string, ...outline: Vector3Tuple[]): this {
    const [origin, second, third] = outline.map((point) => new V(...point));
    if (!origin || !second || !third) throw new Error('A shape has at least three corners');
    const along = second.clone().sub(origin).normalize();
    const front = new V().crossVectors(along, third.sub(origin)).normalize();
    const up = front.cross(along);
    const uv = outline.map((point) => {
      const at = new V(...point);
      return [at.dot(along) / REPEAT, at.dot(up) / REPEAT];
    });
    return this.#add(material, outline, uv);
  }

  /** A quad that shows the whole texture, with its first edge at the bottom. */
  quad(material: string, ...outline: [Vector3Tuple, Vector3Tuple, Vector3Tuple, Vector3Tuple]): this {
    return this.#add(material, outline, [
      [0, 0],
      [1, 0],
      [1, 1],
      [0, 1],
    ]);
  }

  /** A hexahedron: four bottom and four top vertices, both counter-clockwise from above. */
  block(material: string, below: readonly Vector3Tuple[], above: readonly Vector3Tuple[]): this {
    this.face(material, ...above).face(material, ...below.toReversed());
    below.forEach((corner, side) => {
      const next = (side + 1) % below.length;
      const outline = [corner, below[next], above[next], above[side]];
      this.face(material, ...outline.filter((point) => point !== undefined));
    });
    return this;
  }

  /** An axis-aligned box from its minimum to its maximum corner. */
  box(material: string, [x0, y0, z0]: Vector3Tuple, [x1, y1, z1]: Vector3Tuple): this {
    const ring = (y: number): Vector3Tuple[] => [
      [x0, y, z1],
      [x1, y, z1],
      [x1, y, z0],
      [x0, y, z0],
    ];
    return this.block(material, ring(y0), ring(y1));
  }

  #add(material: string, outline: readonly Vector3Tuple[], uv: readonly (readonly number[])[]): this {
    const run = this.#runs.get(material) ?? { corners: [], uv: [] };
    this.#runs.set(material, run);
    for (let last = 2; last < outline.length; last++) {
      for (const corner of [0, last - 1, last]) {
        run.corners.push(outline[corner] ?? [0, 0, 0]);
        run.uv.push(...(uv[corner] ?? []));
      }
    }
    return this;
  }

  /** Returns the mesh as a map object with its origin at the given position. */
  object(id: string, [x, y, z]: Vector3Tuple, yaw = 0, more: Partial<MapObject> = {}): MapObject {
    const runs = [...this.#runs];
    const corners = runs.flatMap(([, run]) => run.corners);
    const low = [0, 1, 2].map((axis) => Math.min(...corners.map((corner) => corner[axis] ?? 0)));
    const high = [0, 1, 2].map((axis) => Math.max(...corners.map((corner) => corner[axis] ?? 0)));
    const size = low.map((edge, axis) => Math.max((high[axis] ?? 0) - edge, 0.001)) as MutableVector3Tuple;
    const [cx = 0, cy = 0, cz = 0] = low.map((edge, axis) => edge + (size[axis] ?? 0) / 2);
    let start = 0;
    return {
      id,
      type: 'mesh',
      position: [
        x + cx * Math.cos(yaw) + cz * Math.sin(yaw),
        y + cy,
        z - cx * Math.sin(yaw) + cz * Math.cos(yaw),
      ],
      size,
      yaw,
      color: 0xc9b79c,
      geometry: {
        positions: corners.flatMap((corner) =>
          corner.map((value, axis) => (value - ([cx, cy, cz][axis] ?? 0)) / (size[axis] ?? 1)),
        ),
        uv: runs.flatMap(([, run]) => run.uv),
        groups: runs.map(([material, run]) => {
          const group = { start, count: run.corners.length, material };
          start += group.count;
          return group;
        }),
      },
      ...more,
    };
  }
}
