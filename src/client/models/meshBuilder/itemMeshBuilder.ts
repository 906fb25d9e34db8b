import { PartBuilder } from '#scene/partBuilder.ts';
import type { BufferGeometry, Mesh, MeshStandardMaterial } from '#scene/three.ts';
import { HOLE, lighter } from './colors.ts';
import { disc, lathe, type Outline, plate, type Solid, strap } from './solids.ts';

const MILLIMETRE = 0.001;

/** Assembles solids into one merged item mesh. Millimetres, radians, 0xRRGGBB. */
export class ItemMeshBuilder {
  readonly #parts = new PartBuilder();

  add({ faces, edges }: Solid, color: number, x = 0, y = 0, z = 0, rx = 0, ry = 0, rz = 0): this {
    const [right, up, back] = [x * MILLIMETRE, y * MILLIMETRE, z * MILLIMETRE];
    this.#parts.add(faces, color, right, up, back, rx, ry, rz);
    if (edges) this.#parts.add(edges, lighter(color), right, up, back, rx, ry, rz);
    return this;
  }

  /** A bevelled extrusion of a side profile. */
  plate(color: number, width: number, bevel: number, outline: Outline, x = 0, holes?: Outline[]): this {
    return this.add(plate(outline, width, bevel, holes), color, x);
  }

  /** The same plate at −x and +x. */
  plates(color: number, width: number, bevel: number, outline: Outline, x: number): this {
    return this.plate(color, width, bevel, outline, -x).plate(color, width, bevel, outline, x);
  }

  /** A bar along a path, for wires, slings and guards. */
  strap(color: number, width: number, thickness: number, path: Outline, x = 0): this {
    return this.plate(color, width, Math.min(1, thickness / 4), strap(path, thickness), x);
  }

  /** A lathed part along z, at height y. */
  round(color: number, y: number, profile: readonly number[], sides = 8, x = 0): this {
    return this.add(lathe(profile, sides), color, x, y);
  }

  /** A lathed part along y: its profile runs upward. */
  upright(color: number, profile: readonly number[], sides = 8, x = 0, z = 0): this {
    return this.add(lathe(profile, sides), color, x, 0, z, -Math.PI / 2);
  }

  /** A lathed part along x, at a point of the side profile. */
  across(color: number, z: number, y: number, profile: readonly number[], sides = 6): this {
    return this.add(lathe(profile, sides), color, 0, y, z, 0, Math.PI / 2);
  }

  /** A thin, barely raised patch on one side, for slots, plates and marks. */
  patch(side: number, outline: Outline, color = HOLE): this {
    return this.plate(color, 2, 0, outline, side - Math.sign(side) * 0.7);
  }

  /** The same on both sides. */
  patches(side: number, outline: Outline, color = HOLE): this {
    return this.patch(-side, outline, color).patch(side, outline, color);
  }

  /** A dark disc facing the front. */
  bore(y: number, z: number, radius: number, sides = 8): this {
    return this.add(disc(radius, sides), HOLE, 0, y, z - 0.3);
  }

  build(): Mesh<BufferGeometry, MeshStandardMaterial> {
    return this.#parts.build();
  }
}
