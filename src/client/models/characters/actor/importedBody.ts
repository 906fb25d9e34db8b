// The body of a package's or imported character: its own meshes and clips, with rigid gear and items on its bones.
import { smoothstep } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Group, type Object3D, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { strikeOf } from '../animation/postures/holding.ts';
import type { CharacterBody } from '../characterModel.ts';
import { isSimulated } from '../clips/animationState.ts';
import { type FittedGear, fittedGear } from '../gear/fittedGear.ts';
import { measureGearFit } from '../gear/gearFit.ts';
import { tuckedHair } from '../gear/tuckHair.ts';
import { HeldItem } from '../heldItem.ts';
import { skinnedMeshes } from '../library/characterTemplate.ts';
import { keepUpright } from '../motion/keepUpright.ts';
import { SmoothHeight } from '../motion/smoothHeight.ts';
import type { Actor } from './actor.ts';
import { actorPoints, ragdollSolver } from './actorRagdoll.ts';
import { localPosition, relativeRotation } from './boneMath.ts';
import { poseActor } from './poseLayers.ts';

/** Metres from the wrist to the middle of the hand. */
const PALM_METRES = 0.08;

const referenceInverse = new Quaternion();
const forearm = new V();

/** Radians by which a strike raises the blade before it lands. */
function bladeTilt(character: CharacterState): number {
  const strike = strikeOf(character);
  return 1.9 * smoothstep(0, 0.2, strike) * (1 - smoothstep(0.2, 0.4, strike));
}

export function importedBody(group: Object3D, actor: Actor): CharacterBody {
  const { visual, scene, def, bones, references } = actor;
  const fit = measureGearFit(def, scene, visual);
  const skins = skinnedMeshes(scene).map((mesh) => ({ mesh, bare: mesh.geometry }));
  // In the middle of the hand, which continues the forearm: a wrist's axes differ between rigs.
  const palm = new Group();
  visual.add(palm);
  const held = new HeldItem(visual, palm, 'forward');
  const height = new SmoothHeight();
  let gear: FittedGear[] = [];
  let isDetached = false;

  const updateAttachments = (): void => {
    for (const { bone, mesh } of gear) {
      const node = bones[bone] ?? visual;
      localPosition(node, visual, mesh.position);
      referenceInverse.copy(references[bone].rotation).invert();
      relativeRotation(node, visual, mesh.quaternion).multiply(referenceInverse);
    }
    const wrist = localPosition(bones.PalmR ?? visual, visual, palm.position);
    forearm.subVectors(wrist, localPosition(bones.LowerArmR ?? visual, visual, forearm));
    wrist.addScaledVector(forearm.normalize(), PALM_METRES);
  };
  const removeGear = (): void => {
    for (const { mesh } of gear) mesh.removeFromParent().geometry.dispose();
  };
  const tuckHairUnder = (headwear: FittedGear | undefined): void => {
    const center = new V().subVectors(fit.head.center, references.Head.position);
    const key = JSON.stringify([headwear?.names, fit.head]);
    for (const { mesh, bare } of skins) {
      mesh.geometry = bare;
      if (headwear && bones.Head) mesh.geometry = tuckedHair(key, mesh, headwear.mesh, bones.Head, center);
    }
  };
  updateAttachments();

  return {
    setLook({ pieces = [] }) {
      removeGear();
      gear = fittedGear(pieces, fit, references);
      for (const { mesh } of gear) {
        mesh.castShadow = skins[0]?.mesh.castShadow ?? true;
        visual.add(mesh);
      }
      visual.updateWorldMatrix(true, true);
      updateAttachments();
      visual.updateWorldMatrix(false, true);
      tuckHairUnder(gear.find(({ bone }) => bone === 'Head'));
    },
    setHeld: (model, attachmentIds, item) => held.setItem(model, attachmentIds, item),
    shoulderHeight: references.UpperArmR.position.y,
    updateWeaponPose(character) {
      const { y } = visual.position;
      // The gun then moves with the body on stairs.
      visual.position.y = 0;
      held.updateGunPose(character);
      visual.position.y = y;
    },
    updateAnimation(dt, character, time) {
      if (isDetached) return;
      const isInWorld = isSimulated(character);
      // A death clip falls by itself, whereas a prone body is tipped by its group.
      const fallsByClip = character.state === 'dead' && actor.controller.actions.has('death');
      if (isInWorld) keepUpright(visual, group, character, fallsByClip);
      const holdsGun = poseActor(actor, dt, character, time);
      // The item points ahead, also when the group is tipped. A blade swings there from above the shoulder.
      palm.rotation.x = (-Math.PI / 2) * (character.prone ?? 0) - (isInWorld ? bladeTilt(character) : 0);
      const isSteering = character.state === 'vehicle' || (isInWorld && character.driving);
      const hasHandsFree = character.alive && !isSteering && character.throwAnim <= 0;
      held.setVisible(holdsGun, hasHandsFree);
      updateAttachments();
      // A lying body's frame is tipped.
      if (isInWorld) visual.position.y += height.offset(character, dt) * (1 - character.prone);
    },
    ragdollPoints: (parent) => actorPoints(actor, parent),
    detachRagdoll(parent) {
      isDetached = true;
      held.setVisible(false, false);
      parent.attach(visual);
      const solve = ragdollSolver(actor, parent);
      return {
        group: visual,
        render(points) {
          solve(points);
          updateAttachments();
        },
      };
    },
    dispose() {
      removeGear();
      held.clear();
      for (const { skeleton } of skinnedMeshes(scene)) skeleton.dispose();
    },
  };
}
