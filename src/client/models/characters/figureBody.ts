// A body on the stock rig, drawn as one skinned mesh: that of the stock characters and of the procedural fallback.
import type { Matrix4, Object3D } from '#scene/three.ts';
import type { Rig } from './animation/rig.ts';
import type { CharacterBody } from './characterModel.ts';
import { type AnimationState, isSimulated } from './clips/animationState.ts';
import type { CharacterLook } from './figure/dress.ts';
import type { SkinGeometry } from './figure/skinBuilder.ts';
import type { Traits } from './figure/traits.ts';
import { HeldItem } from './heldItem.ts';
import { keepUpright } from './motion/keepUpright.ts';
import { applyRagdollPose, bodyPoints } from './motion/ragdollPose.ts';
import { Skin } from './skin.ts';

export interface Figure {
  readonly group: Object3D;
  /** The child of `group` that a ragdoll takes over: the rig's figure, or an ancestor with the same frame. */
  readonly root: Object3D;
  readonly rig: Rig;
  readonly traits: Traits;
  dress(look: CharacterLook): SkinGeometry;
  /** Poses the bones, and returns what the hands hold in that pose. */
  animate(
    dt: number,
    character: AnimationState,
    time: number,
  ): { readonly holdsGun: boolean; readonly holdsItem: boolean; readonly gunOffset?: Matrix4 };
}

export function figureBody({ group, root, rig, traits, dress, animate }: Figure): CharacterBody {
  const { figure, bones, skeleton } = rig;
  figure.scale.setScalar(traits.height);
  const skin = new Skin(rig);
  const held = new HeldItem(group, bones.PalmR, 'gripped');
  let worn: string | undefined;
  let isDetached = false;

  return {
    setLook(look) {
      const key = JSON.stringify(look);
      if (key !== worn) skin.wear(dress(look));
      worn = key;
    },
    setHeld: (model, attachmentIds, item) => held.setItem(model, attachmentIds, item),
    updateWeaponPose: (character) => held.updateGunPose(character),
    updateAnimation(dt, character, time) {
      if (isDetached) return;
      // The figure lies down through its own joints.
      if (isSimulated(character)) keepUpright(figure, group, character, character.prone > 0);
      const { holdsGun, holdsItem, gunOffset } = animate(dt, character, time);
      skeleton.hasMoved = true;
      held.setVisible(holdsGun, holdsItem);
      if (holdsGun && gunOffset) held.offsetGun(figure, gunOffset);
      // Skips the bones' world matrix updates unless an item is attached.
      bones.Body.visible = holdsItem;
    },
    ragdollPoints: (parent) => bodyPoints(rig, parent),
    detachRagdoll(parent) {
      isDetached = true;
      held.setVisible(false, false);
      parent.add(root);
      return {
        group: root,
        render(points) {
          applyRagdollPose(rig, points);
          skeleton.hasMoved = true;
          skin.centre(bones.Body.position);
        },
      };
    },
    dispose() {
      held.clear();
      skin.dispose();
      skeleton.dispose();
      root.removeFromParent();
    },
  };
}
