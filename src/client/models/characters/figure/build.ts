import type { Vector3 } from '#scene/three.ts';
import { ARM_X, ARM_Z, LEG_X } from './bareBody.ts';
import { HEAD_Y } from './head.ts';
import type { Joint } from './joints.ts';
import type { Reshape } from './skinBuilder.ts';

/** Differences from the standard body, as fractions: 0.1 is 10 % more. */
export interface Build {
  readonly shoulders: number;
  readonly waist: number;
  readonly hips: number;
  readonly limbs: number;
  readonly jaw: number;
  /** Metres. */
  readonly belly: number;
  readonly bust: number;
}

export const BUILDS = {
  plain: { shoulders: 0, waist: 0, hips: 0, limbs: 0, jaw: 0, belly: 0, bust: 0 },
  broad: { shoulders: 0.1, waist: 0.06, hips: 0.02, limbs: 0.16, jaw: 0.06, belly: 0.01, bust: 0.008 },
  slim: { shoulders: -0.05, waist: -0.08, hips: -0.04, limbs: -0.12, jaw: -0.04, belly: 0, bust: 0 },
  heavy: { shoulders: 0.05, waist: 0.2, hips: 0.1, limbs: 0.14, jaw: 0.08, belly: 0.07, bust: 0.02 },
  curved: { shoulders: -0.12, waist: -0.11, hips: 0.05, limbs: -0.14, jaw: -0.1, belly: 0, bust: 0.045 },
  sturdy: { shoulders: -0.07, waist: 0.06, hips: 0.12, limbs: 0, jaw: -0.04, belly: 0.02, bust: 0.055 },
} as const satisfies Record<string, Build>;
export type BuildName = keyof typeof BUILDS;

/** Smooth falloff: 1 at `middle`, 0 at a distance of `width`. */
function bump(at: number, middle: number, width: number): number {
  const distance = Math.abs(at - middle) / width;
  return distance >= 1 ? 0 : Math.pow(1 - distance * distance, 2);
}

/** Outward offset of the shoulder joints, in metres. */
const shoulderShift = ({ shoulders }: Build): number => ARM_X * shoulders;

export function reshapeTo(build: Build): Reshape {
  const { shoulders, waist, hips, limbs, jaw, belly, bust } = build;
  const thick = (point: Vector3, x: number, z: number, amount: number): void => {
    point.x = x + (point.x - x) * (1 + amount);
    point.z = z + (point.z - z) * (1 + amount);
  };
  const shapes: Readonly<Record<'trunk' | 'head' | 'arm' | 'hand' | 'leg' | 'foot', (at: Vector3) => void>> =
    {
      trunk(at) {
        const wide =
          shoulders * bump(at.y, 1.46, 0.2) + waist * bump(at.y, 1.15, 0.2) + hips * bump(at.y, 0.94, 0.2);
        at.x *= 1 + wide;
        at.z *= 1 + wide * 0.6;
        if (at.z <= 0.02) return;
        at.z += belly * bump(at.y, 1.12, 0.2) * bump(at.x, 0, 0.24);
        at.z += bust * bump(at.y, 1.345, 0.11) * bump(Math.abs(at.x), 0.08, 0.12);
      },
      head(at) {
        at.x *= 1 + jaw * bump(at.y, HEAD_Y - 0.13, 0.14);
      },
      arm(at) {
        thick(at, ARM_X, ARM_Z, limbs * bump(at.y, 1.3, 0.4));
        at.x += shoulderShift(build);
      },
      hand(at) {
        thick(at, ARM_X, ARM_Z, limbs * 0.4);
        at.x += shoulderShift(build);
      },
      leg(at) {
        thick(at, LEG_X, 0, limbs * bump(at.y, 0.58, 0.42));
        at.x *= 1 + hips * bump(at.y, 0.94, 0.25);
      },
      foot() {},
    };
  return (point, chain) => shapes[chain.of](point);
}

/** X offset of a joint in this build, in metres. */
export const jointShift = (build: Build, joint: Joint): number =>
  /^(Shoulder|UpperArm|LowerArm|Elbow|Palm|Fingers)/.test(joint)
    ? shoulderShift(build) * (joint.endsWith('L') ? 1 : -1)
    : 0;
