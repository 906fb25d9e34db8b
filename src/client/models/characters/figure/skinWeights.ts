// Skin weights from bone chains.
import { clamp } from '#core/math.ts';
import type { Vector3Like } from '#core/vector.ts';
import { JOINTS, type Joint } from './joints.ts';

/**
 * Defines a part's skin weights: joints, each with the height at which it has full weight, the lowest first. Vertices
 * between two stops blend both joints. Foot chains measure along z instead.
 */
export interface Chain {
  /** The body part; a build reshapes each one differently. */
  readonly of: 'trunk' | 'head' | 'arm' | 'hand' | 'leg' | 'foot';
  readonly along?: 'z';
  readonly stops: readonly (readonly [joint: Joint, at: number])[];
  /** Vertices below the hips are partly weighted to the thigh beneath them. */
  readonly drapes?: boolean;
}

/** How much of its weight a thigh has on the cloth behind it. */
const BEHIND_SHARE = 0.15;
/** Metres above the feet. */
const HIP_HEIGHT = 0.98;

const jointIndices = new Map<Joint, number>(JOINTS.map((joint, index) => [joint, index]));
const jointIndex = (joint: Joint): number => jointIndices.get(joint) ?? 0;
const mirrored = (joint: Joint): Joint =>
  joint.replace(/[LR]$/, (side) => (side === 'L' ? 'R' : 'L')) as Joint;

/** Output of a `Binder`: two joint indices and the second one's weight, 0 to 255. */
export const influence = { first: 0, second: 0, weight: 0 };

/** Computes a vertex's skin weights; there is one for each side of the body. */
type Binder = (vertex: Vector3Like) => void;

function binder({ stops, drapes, along }: Chain, isMirrored: boolean): Binder {
  const joints = stops.map(([joint]) => jointIndex(isMirrored ? mirrored(joint) : joint));
  const heights = stops.map(([, at]) => at);
  const [body, left, right] = [jointIndex('Body'), jointIndex('UpperLegL'), jointIndex('UpperLegR')];
  return ({ x, y, z }) => {
    const at = along === 'z' ? z : y;
    const below = HIP_HEIGHT - at;
    if (drapes && below > 0) {
      influence.first = body;
      influence.second = x > 0 ? left : right;
      const share = Math.min(1, Math.abs(x) / 0.06) * Math.min(0.6, below * 6);
      // A thigh that is raised lifts the cloth in front, and would pull the cloth behind into the seat.
      influence.weight = Math.round(255 * share * clamp(0.6 + z / 0.12, BEHIND_SHARE, 1));
      return;
    }
    let above = 0;
    while (above < heights.length && (heights[above] ?? 0) <= at) above++;
    const from = heights[above - 1] ?? 0;
    const to = heights[above] ?? 0;
    influence.first = joints[Math.max(0, above - 1)] ?? 0;
    influence.second = joints[Math.min(above, joints.length - 1)] ?? 0;
    influence.weight =
      above === 0 || above === heights.length ? 0 : Math.round((255 * (at - from)) / (to - from));
  };
}

const binders = new WeakMap<Chain, readonly [own: Binder, other: Binder]>();

export function bindersOf(chain: Chain): readonly [own: Binder, other: Binder] {
  let both = binders.get(chain);
  if (!both) {
    both = [binder(chain, false), binder(chain, true)];
    binders.set(chain, both);
  }
  return both;
}

function partOf(joint: Joint): Chain['of'] {
  if (/^(Shoulder|UpperArm|Elbow|LowerArm)/.test(joint)) return 'arm';
  if (/^(Palm|Fingers)/.test(joint)) return 'hand';
  if (/^(UpperLeg|Knee|LowerLeg)/.test(joint)) return 'leg';
  if (/^(Foot|Toes)/.test(joint)) return 'foot';
  return joint === 'Head' ? 'head' : 'trunk';
}

/** For each joint index: its body part, and −1 if it is on the mirrored side. */
export const JOINT_PARTS = JOINTS.map((joint) => ({ of: partOf(joint), side: joint.endsWith('R') ? -1 : 1 }));
