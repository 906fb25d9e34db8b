// Adapts a corpse's pose to a drawn figure. The corpse skeleton has short legs, a thick trunk and no joint limits.
import { V } from '#core/vector.ts';
import { mapPoints, POINT_NAMES, type Points } from '#simulation/corpses/body/skeleton.ts';

/** A figure's nearly straight leg, as a multiple of the skeleton's. */
const LEG_STRETCH = 1.23;
/** Metres by which a lying trunk is lowered, because its colliders are thicker than a torso. */
const TRUNK_SINK = 0.065;
/** The largest angle between the spine and the head, in radians. */
const MAX_NECK_BEND = 0.7;
const TRUNK = ['head', 'neck', 'pelvis'] as const;

const fitted = mapPoints(() => new V());
const spine = new V();
const neck = new V();
const axis = new V();

/** The pelvis's height above the lower foot, in metres: near zero in a lying body. */
export const standingHeight = ({ pelvis, footL, footR }: Points): number =>
  Math.max(0, pelvis.y - Math.min(footL.y, footR.y));

/**
 * The result is valid until the next call. `drop` is the fraction of its standing height by which the trunk of a figure
 * with short legs is lowered.
 */
export function retarget(points: Points, drop = 0): Points {
  const lowering = drop * standingHeight(points);
  for (const name of POINT_NAMES) {
    fitted[name].copy(points[name]);
    if (name !== 'footL' && name !== 'footR') fitted[name].y -= lowering;
  }
  spine.subVectors(points.neck, points.pelvis).normalize();
  limitNeck();
  for (const name of TRUNK) fitted[name].y -= TRUNK_SINK * (1 - Math.abs(spine.y));
  stretchLeg(fitted.hipL, fitted.footL);
  stretchLeg(fitted.hipR, fitted.footR);
  return fitted;
}

function limitNeck(): void {
  const length = neck.subVectors(fitted.head, fitted.neck).length();
  const bend = neck.angleTo(spine);
  if (bend <= MAX_NECK_BEND) return;
  axis.crossVectors(spine, neck).normalize();
  // Eases back to straight where the head folds into the chest, at which point the axis is arbitrary.
  neck.copy(spine).applyAxisAngle(axis, Math.min(MAX_NECK_BEND, Math.PI - bend));
  fitted.head.copy(fitted.neck).addScaledVector(neck, length);
}

/** Never lowers the foot, which may be on the ground: an upright leg bends at the knee instead. */
function stretchLeg(hip: V, foot: V): void {
  const { y } = foot;
  foot.sub(hip).multiplyScalar(LEG_STRETCH).add(hip);
  foot.y = Math.max(foot.y, y);
}
