import { BLACK, BRIGHT, GLASS, GUNMETAL, STEEL } from '../../meshBuilder/colors.ts';
import { ItemMeshBuilder } from '../../meshBuilder/itemMeshBuilder.ts';
import { disc, rect, rod } from '../../meshBuilder/solids.ts';

interface Scope {
  readonly from: number;
  readonly to: number;
  readonly tube: number;
  /** Radius of the objective lens. */
  readonly bell: number;
  /** Z positions of the mounting rings, and the height of their base. */
  readonly rings: readonly number[];
  readonly foot: number;
}

/** A mesh builder with common gun parts. The muzzle points to −z. */
export class Gun extends ItemMeshBuilder {
  /** A raked grip; z and y are where its front meets the underside of the receiver. */
  grip(color: number, z: number, y: number, width = 33, length = 94): this {
    const rake = length * 0.28;
    return this.plate(color, width, 5, [
      ...[z - 2, y + 8, z + 50, y + 8, z + 56, y - 8, z + 46, y - length * 0.3],
      ...[z + 48 + rake, y - length * 0.94, z + 40 + rake, y - length, z + 4 + rake, y - length * 0.97],
      ...[z + 6 + length * 0.18, y - length * 0.62, z + length * 0.05, y - length * 0.36],
    ]);
  }

  /** The guard runs from z to `back`, under y; the trigger hangs in it. */
  trigger(color: number, z: number, back: number, y: number): this {
    const middle = (z + back) / 2 + 4;
    const low = y - 32;
    return this.strap(color, 12, 3.5, [
      ...[z, y + 2, z + 2, y - 22, z + 11, low],
      ...[back - 10, low, back + 2, y - 24, back + 4, y - 6],
    ]).strap(BRIGHT, 7, 5, [middle, y + 2, middle + 2, y - 12, middle - 5, y - 24]);
  }

  /** Cross pins at the given positions: z, y, z, y, … */
  pins(width: number, ...positions: readonly number[]): this {
    const half = width / 2 + 0.7;
    for (let i = 0; i < positions.length; i += 2) {
      this.across(STEEL, positions[i] ?? 0, positions[i + 1] ?? 0, [
        -half,
        0,
        -half,
        3.5,
        half,
        3.5,
        half,
        0,
      ]);
    }
    return this;
  }

  /** The ejection port on the right, with the bolt visible. */
  port(side: number, fromZ: number, fromY: number, toZ: number, toY: number): this {
    const bolt = rect(fromZ + 4, fromY + 3, fromZ + (toZ - fromZ) * 0.65, toY - 3);
    return this.patch(side, rect(fromZ, fromY, toZ, toY)).patch(side + 0.4, bolt, BRIGHT);
  }

  /** The safety selector on the left. */
  selector(side: number, z: number, y: number): this {
    return this.patch(-side, [z - 5, y - 4, z + 5, y - 4, z + 5, y + 4, z - 5, y + 4], BLACK).patch(
      -side - 1.4,
      [z - 3, y - 3, z + 17, y + 1, z + 17, y + 5, z - 3, y + 3],
      STEEL,
    );
  }

  /** A post between two guards, its base at height `foot`. The tip is the aim point. */
  frontSight(z: number, foot: number, tip: number, ears: number): this {
    return this.plates(BLACK, 3, 0, [z - 8, foot, z + 10, foot, z + 5, ears, z - 2, ears], 8.5)
      .plate(BLACK, 24, 3, rect(z - 12, foot - 12, z + 14, foot + 4))
      .plate(BRIGHT, 3, 0, rect(z - 1.5, foot, z + 1.5, tip));
  }

  /** The notch that the front sight's tip lines up with. */
  rearSight(z: number, foot: number, top: number): this {
    return this.plate(BLACK, 30, 3, rect(z - 14, foot - 3, z + 12, foot + 9)).plates(
      BLACK,
      6,
      1.5,
      [z - 8, foot, z + 8, foot, z + 6, top, z - 2, top],
      12,
    );
  }

  /** A scope with a lens at each end. */
  scope(y: number, { from, to, tube, bell, rings, foot }: Scope): this {
    const eye = tube * 1.25;
    const knob = (from + to) / 2 + 30;
    this.round(
      BLACK,
      y,
      [
        ...[from, 0, from, bell - 2, from + 2, bell, from + 50, bell, from + 75, tube],
        ...[to - 60, tube, to - 45, eye, to - 2, eye, to, eye - 2, to, 0],
      ],
      10,
    )
      .add(disc(bell - 4, 10), GLASS, 0, y, from - 0.4)
      .add(disc(eye - 4, 10), GLASS, 0, y, to + 0.4, 0, Math.PI)
      .add(rod(0, tube + 12, tube * 0.55), GUNMETAL, 0, y, knob, -Math.PI / 2)
      .add(rod(0, tube + 10, tube * 0.55), GUNMETAL, 0, y, knob, 0, Math.PI / 2);
    for (const z of rings) this.plate(STEEL, tube * 2 + 8, 3, rect(z - 9, foot, z + 9, y + tube * 0.5));
    return this;
  }
}
