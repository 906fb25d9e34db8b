import { Group } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { GRIP, oarsOf } from '../../models/vehicles/oars.ts';
import { Arm } from './hands/arm.ts';
import type { Hold } from './hands/hand.ts';
import type { HeldView } from './heldView.ts';

/** Palm down, with the thumb at the end of the handle. In the oar's space, where +x is up. */
const onOar = (side: Hold['side']): Hold => ({
  side,
  at: GRIP,
  bar: [0.04, 0.03],
  thumb: [0, 0, -1],
  wrist: [0.2, side === 'left' ? -1 : 1, 0],
  elbow: [0, side === 'left' ? -0.5 : 0.5, GRIP[2]],
});

/** Viewmodel of the hands that row a boat. */
export function oarsInHands(): HeldView {
  const arms = (['left', 'right'] as const).map((side) => ({
    side,
    // The elbow is in the boat's space, in which +x is left.
    arm: new Arm(onOar(side), [side === 'left' ? 0.5 : -0.5, 0.95, -2.8]),
  }));
  const boatSpace = new Group().add(...arms.flatMap(({ arm }) => [arm.hand, arm.forearm]));
  boatSpace.matrixAutoUpdate = false;
  const group = new Group().add(boatSpace);
  return {
    group,
    update({ boat }: CharacterState) {
      const oars = oarsOf(boat);
      if (!boat || !oars) return;
      group.updateWorldMatrix(true, false);
      boat.group.updateWorldMatrix(true, false);
      boatSpace.matrix.copy(group.matrixWorld).invert().multiply(boat.group.matrixWorld);
      for (const { side, arm } of arms) {
        const { position, quaternion } = oars[side];
        arm.hand.position.copy(position);
        arm.hand.quaternion.copy(quaternion);
        arm.reach();
      }
    },
  };
}
