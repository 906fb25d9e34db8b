import { V } from '#core/vector.ts';
import { Matrix4, type Object3D, Quaternion } from '#scene/three.ts';
import type { Oars } from '../../vehicles/oars.ts';
import { awayFromPalm, type HandTarget, PALM } from './gunHands.ts';

/** Hand rotations with the palm down, the fingers over the oar towards the bow and the thumb inwards. */
const OVER_OAR = {
  left: new Quaternion().setFromRotationMatrix(
    new Matrix4().makeBasis(new V(0, 1, 0), new V(0, 0, -1), new V(-1, 0, 0)),
  ),
  right: new Quaternion().setFromRotationMatrix(
    new Matrix4().makeBasis(new V(0, -1, 0), new V(0, 0, -1), new V(1, 0, 0)),
  ),
};

/** Writes the IK targets of both hands on the oars. */
export function handsOnOars({ handles }: Oars, figure: Object3D, left: HandTarget, right: HandTarget): void {
  figure.worldToLocal(handles.left.getWorldPosition(left.position));
  figure.worldToLocal(handles.right.getWorldPosition(right.position));
  left.rotation.copy(OVER_OAR.left);
  right.rotation.copy(OVER_OAR.right);
  awayFromPalm(left, PALM.L);
  awayFromPalm(right, PALM.R);
}
