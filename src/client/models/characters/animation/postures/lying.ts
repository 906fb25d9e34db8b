import type { Feet } from '../feet.ts';
import { bothSides, type Posture } from '../posture.ts';
import { throwRaise } from './holding.ts';

/** Metres by which the hips lie ahead of the feet's place. */
const AHEAD = 0.13;

/** Prone on the elbows, with the head within the hitbox; crawling draws up the knees alternately. */
export function lying(posture: Posture, { speed, phase }: Feet): void {
  const crawls = Math.min(1, speed / 0.4);
  const beat = phase * Math.PI * 2;
  posture.y = -0.88;
  posture.z = AHEAD;
  posture.pitch = 1.47;
  posture.roll = 0.1 * crawls * Math.sin(beat);
  posture.bend = 0;
  posture.twist = 0.1 * crawls * Math.sin(beat);
  posture.nod = -1.22;
  bothSides(posture, (side, out) => {
    const drawn = Math.max(0, out * Math.sin(beat)) * crawls;
    side.footX = out * (0.13 + 0.1 * drawn);
    side.footY = -0.02;
    side.footZ = AHEAD - 0.86 + 0.3 * drawn;
    side.point = 2.8;
    side.lift = 2.45 - 0.25 * crawls * Math.sin(beat) * out;
    side.spread = 0.5;
    side.inward = 0.5;
    side.elbow = 1.15;
    side.wrist = 0.2;
  });
  posture.knees = 1.5;
}

/**
 * The right arm of a prone character with an item other than a gun in hand.
 * @param swing progress of a melee strike, 0 to 1; negative when not striking
 * @param thrown 1 at release of a thrown item, falling to 0
 */
export function holdingProne({ right }: Posture, swing: number, thrown: number): void {
  const struck = swing < 0 ? 0 : Math.sin(Math.PI * swing);
  right.fist = 1.4;
  // Without bending the wrist, a blade would point back over the head.
  right.wrist = 1.9 * struck;
  right.spread -= 0.4 * struck;
  const raised = throwRaise(thrown);
  right.lift += 0.08 + 1.1 * raised + 0.6 * struck;
  right.elbow *= 1 - 0.6 * Math.max(raised, struck);
}

/** Dead, face down; the parent group supplies the tilt. */
export function fallen(posture: Posture): void {
  posture.nod = -0.1;
  posture.turn = 1.1;
  posture.bend = -0.05;
  posture.twist = 0.12;
  posture.left.footX = 0.17;
  posture.right.footX = -0.12;
  posture.left.footY = 0.05;
  posture.right.footY = 0.02;
  posture.left.point = posture.right.point = 1.25;
  posture.knees = 0.7;
  posture.left.lift = 2.5;
  posture.left.spread = 0.55;
  posture.left.elbow = 1.1;
  posture.left.inward = -0.5;
  posture.right.lift = 0.1;
  posture.right.spread = 0.45;
  posture.right.elbow = 0.35;
}
