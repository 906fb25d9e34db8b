// The body of a stock character. Its rig is known, so the foot-planting animator poses it in a world, with the clips
// for strikes and clapping blended over the upper body; a preview, which has no ground to walk on, plays whole clips.
import { usesBundledCharacterBounds } from '#content/characters/characterModels.ts';
import { Bone, type Object3D } from '#scene/three.ts';
import { type Bones, createRig } from '../animation/rig.ts';
import type { CharacterBody } from '../characterModel.ts';
import { isSimulated } from '../clips/animationState.ts';
import { BUILDS } from '../figure/build.ts';
import { JOINTS } from '../figure/joints.ts';
import type { Traits } from '../figure/traits.ts';
import { figureBody } from '../figureBody.ts';
import { skinnedMeshes } from '../library/characterTemplate.ts';
import { CharacterAnimator } from '../motion/characterAnimator.ts';
import type { Actor } from './actor.ts';
import { GestureLayer } from './gestureLayer.ts';
import { poseActor } from './poseLayers.ts';
import { dressStock } from './stockOutfit.ts';

/** Returns undefined unless the actor is a stock character with every joint that the animator needs. */
export function stockBody(group: Object3D, actor: Actor, traits: Traits): CharacterBody | undefined {
  const { def, scene, bones, visual, animatedPose } = actor;
  const figure = bones.Body?.parent;
  const isComplete = JOINTS.every((joint) => bones[joint] instanceof Bone);
  if (!usesBundledCharacterBounds(def) || !figure || !isComplete) return undefined;

  // The file's meshes are merged with the gear, so that a character is one draw call.
  const parts = skinnedMeshes(scene);
  for (const part of parts) part.removeFromParent();
  const rig = createRig(BUILDS[traits.build], figure, bones as Bones);
  // The build has moved the shoulders.
  animatedPose.save();
  const animator = new CharacterAnimator(rig);
  const gestures = new GestureLayer(actor, rig);

  return figureBody({
    group,
    root: visual,
    rig,
    traits,
    dress: (look) => dressStock(def, parts, look, traits),
    animate(dt, character, time) {
      if (!isSimulated(character)) {
        poseActor(actor, dt, character, time);
        return { holdsGun: false, holdsItem: true };
      }
      const playsGesture = gestures.advance(dt, character);
      animator.update(dt, character, time, !playsGesture);
      if (!animator.holdsGun) gestures.blend();
      return animator;
    },
  });
}
