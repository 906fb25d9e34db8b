import { Group, Matrix4 } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { oarsOf } from '../../models/vehicles/oars.ts';
import { Arm } from './hands/arm.ts';
import type { Hold } from './hands/hand.ts';
import type { HeldView } from './heldView.ts';

/** Palm down, with the thumb at the end of the handle. In the handle's space, where +x is up. */
const onHandle = (side: Hold['side']): Hold => ({
  side,
  at: [0, 0, 0],
  bar: [0.04, 0.03],
  thumb: [0, 0, -1],
  wrist: [0.2, side === 'left' ? -1 : 1, 0],
  elbow: [0, side === 'left' ? -0.5 : 0.5, 0],
});

const toSeat = new Matrix4();
const handle = new Matrix4();

/** Viewmodel of the hands that row a boat. */
export function oarsInHands(): HeldView {
  const arms = (['left', 'right'] as const).map((side) => ({
    side,
    // The elbow is relative to the seat, with +x to the left.
    arm: new Arm(onHandle(side), [side === 'left' ? 0.5 : -0.5, 0.33, -0.55]),
  }));
  const seatSpace = new Group().add(...arms.flatMap(({ arm }) => [arm.hand, arm.forearm]));
  seatSpace.matrixAutoUpdate = false;
  const group = new Group().add(seatSpace);
  return {
    group,
    update({ boat, seat }: CharacterState) {
      const oars = oarsOf(boat);
      if (!boat || !seat || !oars) return;
      group.updateWorldMatrix(true, false);
      boat.group.updateWorldMatrix(true, false);
      const { x, y, z } = seat.pos;
      toSeat.makeTranslation(x, y, z).premultiply(boat.group.matrixWorld);
      seatSpace.matrix.copy(group.matrixWorld).invert().multiply(toSeat);
      toSeat.invert();
      for (const { side, arm } of arms) {
        const { hand } = arm;
        oars.handles[side].updateWorldMatrix(true, false);
        handle.multiplyMatrices(toSeat, oars.handles[side].matrixWorld);
        handle.decompose(hand.position, hand.quaternion, hand.scale);
        arm.reach();
      }
    },
  };
}
