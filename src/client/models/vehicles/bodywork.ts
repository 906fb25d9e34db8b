import type { Vector3Tuple } from '#core/vector.ts';
import { PartBuilder } from '#scene/partBuilder.ts';
import { BufferAttribute, BufferGeometry, type Mesh, type MeshStandardMaterial } from '#scene/three.ts';
import { block, lathe, type Outline, plate, type Solid } from '../meshBuilder/solids.ts';

export const SIDES = [-1, 1] as const;

/** A cross-section with chamfered corners. */
export type Section = readonly [z: number, width: number, bottom: number, top: number, chamfer?: number];
type Axis = 'x' | 'y' | 'z';
type Ring = readonly Vector3Tuple[];

const ORIGIN: Vector3Tuple = [0, 0, 0];
/** The rotations that turn +Z onto each axis. */
const ONTO: Readonly<Record<Axis, Vector3Tuple>> = {
  x: [0, Math.PI / 2, 0],
  y: [-Math.PI / 2, 0, 0],
  z: ORIGIN,
};
const MAX_BEVEL = 0.06;
/** On thinner boxes a bevel wouldn't be seen. */
const MIN_BEVELLED_SIZE = 0.065;
const ROUND_SIDES = 12;

/** The item solids take millimetres. */
const mm = (metres: number): number => metres * 1000;
const bevelFor = (...sizes: number[]): number => Math.min(MAX_BEVEL, Math.min(...sizes) / 4);

/** Merges bevelled solids into one vertex-coloured mesh. Metres, radians, 0xRRGGBB; a position is a centre. */
export class Bodywork {
  readonly #parts = new PartBuilder();

  box(color: number, [w, h, d]: Vector3Tuple, at = ORIGIN, turn = ORIGIN): this {
    return this.#add(
      block(mm(w), mm(h), mm(d), mm(Math.min(w, h, d) < MIN_BEVELLED_SIZE ? 0 : bevelFor(w, h, d))),
      color,
      at,
      turn,
    );
  }

  /** A side profile (z, y, z, y, …), extruded across x. */
  plate(color: number, width: number, outline: Outline, x = 0, holes: readonly Outline[] = []): this {
    const rings = holes.map((hole) => hole.map(mm));
    return this.#add(plate(outline.map(mm), mm(width), mm(Math.min(0.04, width / 4)), rings), color, [
      x,
      0,
      0,
    ]);
  }

  /** A plan outline (z, x, z, x, …), extruded across y. */
  slab(color: number, thickness: number, outline: Outline, y = 0): this {
    const solid = plate(outline.map(mm), mm(thickness), mm(Math.min(MAX_BEVEL, thickness * 0.4)));
    return this.#add(solid, color, [0, y, 0], [0, 0, -Math.PI / 2]);
  }

  /** A surface of revolution from a profile (position along the axis, radius, …) in ascending order. */
  lathe(color: number, axis: Axis, profile: readonly number[], at = ORIGIN, sides = ROUND_SIDES): this {
    return this.#add(lathe(profile.map(mm), sides), color, at, ONTO[axis]);
  }

  cylinder(
    color: number,
    axis: Axis,
    radius: number,
    length: number,
    at = ORIGIN,
    sides = ROUND_SIDES,
  ): this {
    const [end, bevel] = [length / 2, bevelFor(radius, length) / 2];
    const inner = radius - bevel;
    const profile = [-end, 0, -end, inner, bevel - end, radius, end - bevel, radius, end, inner, end, 0];
    return this.lathe(color, axis, profile, at, sides);
  }

  /** A round bar through the points. */
  bar(color: number, radius: number, ...points: readonly Vector3Tuple[]): this {
    points.slice(1).forEach((to, index) => {
      const from = points[index] ?? to;
      const [x, y, z] = [to[0] - from[0], to[1] - from[1], to[2] - from[2]];
      const length = Math.hypot(x, y, z);
      const profile = [-radius / 2, 0, 0, radius, length, radius, length + radius / 2, 0];
      this.#add(lathe(profile.map(mm), 6), color, from, [Math.atan2(-y, z), Math.asin(x / length), 0]);
    });
    return this;
  }

  /** A hull through chamfered rectangular sections, listed back to front. */
  loft(color: number, sections: readonly Section[], x = 0): this {
    const ring = ([z, width, bottom, top, chamfer = 0.1]: Section): Ring => {
      const [side, cut] = [width / 2, Math.min(chamfer, width / 2.2, (top - bottom) / 2.2)];
      const half: Ring = [
        [side - cut, bottom, z],
        [side, bottom + cut, z],
        [side, top - cut, z],
        [side - cut, top, z],
      ];
      return [...half, ...half.toReversed().map(([across, y]): Vector3Tuple => [-across, y, z])];
    };
    return this.#add({ faces: skin(sections.map(ring)) }, color, [x, 0, 0]);
  }

  /** The same with elliptical sections. */
  pod(color: number, sections: readonly Section[], x = 0): this {
    const ring = ([z, width, bottom, top]: Section): Ring =>
      Array.from({ length: ROUND_SIDES }, (_, side) => {
        const angle = (side / ROUND_SIDES) * Math.PI * 2;
        return [(Math.cos(angle) * width) / 2, (bottom + top + Math.sin(angle) * (top - bottom)) / 2, z];
      });
    return this.#add({ faces: skin(sections.map(ring)) }, color, [x, 0, 0]);
  }

  build(): Mesh<BufferGeometry, MeshStandardMaterial> {
    return this.#parts.build();
  }

  #add({ faces, edges }: Solid, color: number, at: Vector3Tuple, turn = ORIGIN): this {
    this.#parts.add(faces, color, ...at, ...turn);
    if (edges) this.#parts.add(edges, color, ...at, ...turn);
    return this;
  }
}

/** Joins counter-clockwise rings and caps both ends. */
function skin(rings: readonly Ring[]): BufferGeometry {
  const positions: number[] = [];
  const fan = ([first = ORIGIN, ...others]: readonly (Vector3Tuple | undefined)[]): void => {
    for (let i = 1; i < others.length; i++) {
      positions.push(...first, ...(others[i - 1] ?? first), ...(others[i] ?? first));
    }
  };
  for (const [index, ring] of rings.entries()) {
    const next = rings[index + 1];
    if (index === 0) fan(ring.toReversed());
    if (!next) {
      fan(ring);
      break;
    }
    for (let i = 0; i < ring.length; i++) {
      const j = (i + 1) % ring.length;
      // Both sides split their quads along mirrored diagonals, so that the hull is symmetric.
      const isRight = (ring[i]?.[0] ?? 0) + (ring[j]?.[0] ?? 0) > 0;
      fan(isRight ? [ring[i], ring[j], next[j], next[i]] : [ring[j], next[j], next[i], ring[i]]);
    }
  }
  return new BufferGeometry().setAttribute('position', new BufferAttribute(new Float32Array(positions), 3));
}
