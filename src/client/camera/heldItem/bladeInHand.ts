import type { Vector3Tuple } from '#core/vector.ts';
import { Group, type Object3D } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { Arm } from './hands/arm.ts';
import type { Hold } from './hands/hand.ts';
import type { HeldView } from './heldView.ts';

export interface BladeHold {
  readonly scale: number;
  /** Hand position in camera space, in metres. */
  readonly hold: Vector3Tuple;
  /** Rest rotation of the blade, in radians. */
  readonly tilt: Vector3Tuple;
  /** The grip on the handle, in the scaled blade's space. */
  readonly hand: Hold;
}

/** The fraction of a swing that the strike takes, and the walk bob amplitude in metres. */
const STRIKE_FRACTION = 0.25;
const BOB = 0.015;

/** Viewmodel of a melee weapon: wind-up, diagonal strike, recovery. */
export function bladeInHand(blade: Object3D, { scale, hold, tilt, hand }: BladeHold): HeldView {
  blade.scale.multiplyScalar(scale);
  const arm = new Arm(hand);
  const rig = new Group().add(blade, arm.hand);
  return {
    group: new Group().add(rig, arm.forearm),
    update(character: CharacterState) {
      pose(character);
      arm.reach();
    },
  };

  function pose({ swing, moving, state, walkPhase }: CharacterState): void {
    const bob = moving && state === 'ground' ? Math.sin(walkPhase) * BOB : 0;
    rig.position.set(hold[0], hold[1] + bob, hold[2]);
    rig.rotation.set(...tilt);
    if (!swing) return;
    const at = swing.t / swing.def.swing;
    const hit = swing.def.hitAt / swing.def.swing;
    const strike = at > hit ? Math.min(1, (at - hit) / STRIKE_FRACTION) : 0;
    const back = at > hit + STRIKE_FRACTION ? (at - hit - STRIKE_FRACTION) / (1 - hit - STRIKE_FRACTION) : 0;
    const cut = strike * (1 - back);
    const wind = Math.min(1, at / Math.max(0.05, hit)) * (1 - strike);
    rig.position.x += 0.08 * wind - 0.25 * cut;
    rig.position.y += 0.12 * wind - 0.12 * cut;
    rig.position.z -= 0.12 * cut;
    rig.rotation.x += 0.5 * wind - 1.4 * cut;
    rig.rotation.y -= 0.6 * cut;
    rig.rotation.z += 0.9 * cut;
  }
}
