import type { Vector3Tuple } from '#core/vector.ts';
import { Group, type Object3D } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { Arm } from './hands/arm.ts';
import type { Hold } from './hands/hand.ts';
import type { HeldView } from './heldView.ts';

/** In camera space, in metres. */
const ELBOW: Vector3Tuple = [0.52, -0.66, 0.1];
/** The next item appears this long before the cooldown ends. */
const NEXT_ITEM_LEAD_SECONDS = 0.05;
/** The arm's forward travel in a throw, in metres, and the fraction of the animation that it takes. */
const THRUST = 0.15;
const THROW_FRACTION = 0.6;

/** Viewmodel of a one-handed item that is thrown or used. `hold` is in the item's space. */
export function itemInHand(
  model: Object3D,
  position: Vector3Tuple,
  hold: Hold,
  elbow: Vector3Tuple = ELBOW,
): HeldView {
  const arm = new Arm(hold, elbow);
  arm.hand.position.set(...position);
  const shown = new Group().add(model);
  shown.position.set(...position);
  let isThrown = false;
  return {
    group: new Group().add(arm.hand, arm.forearm, shown),
    // An item that was just selected has a cooldown, too, but comes up with the hand.
    onEquip() {
      isThrown = false;
    },
    update({ cooldown, throwAnim, item }: CharacterState) {
      isThrown ||= throwAnim > 0 && item.def.kind === 'throwable';
      isThrown &&= cooldown >= NEXT_ITEM_LEAD_SECONDS;
      shown.visible = !isThrown;
      const progress = throwAnim > 0 ? Math.min(1, (1 - throwAnim) / THROW_FRACTION) : 1;
      arm.hand.position.z = position[2] - THRUST * Math.sin(progress * Math.PI);
      arm.reach();
    },
  };
}
