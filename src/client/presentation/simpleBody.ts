// Procedural limb poses for bodies without their own animation.
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { swingOf } from '../models/characters/animation/postures/holding.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { type PosedLimbs, pose } from '../models/characters/pose.ts';
import { isRowing } from '../models/vehicles/oars.ts';

const hasLimbs = (model: CharacterModel): model is CharacterModel & PosedLimbs =>
  [model.legL, model.legR, model.armL, model.armR].every((limb) => limb !== undefined);

export function poseSimpleBody(model: CharacterModel, character: CharacterState): void {
  if (!hasLimbs(model)) return;
  const { time } = character.world;
  const { state, throwAnim, walkPhase, moving } = character;
  switch (state) {
    case 'ground':
    case 'deck':
      pose.stand(model, moving ? walkPhase : 0, throwAnim);
      if (!poseIdleActivity(model, character, time)) hold(model, character);
      break;
    case 'seat':
      pose.seated(model, time, isRowing(character));
      break;
    case 'air':
      pose.air(model, throwAnim);
      break;
    case 'swim':
      pose.swim(model, time, throwAnim);
      hold(model, character);
      break;
    case 'drown':
      pose.swim(model, time * 2, 0);
      break;
    case 'dead':
      pose.dead(model);
      break;
    case 'vehicle':
      break;
    default:
      state satisfies never;
  }
  if (!character.alive || !character.crouching) return;
  model.group.position.y -= character.stanceDrop;
  model.legL.rotation.x = model.legR.rotation.x = -0.8 * character.crouch;
}

function hold(model: PosedLimbs, character: CharacterState): void {
  pose.hold(model, character.item.def.kind, character.fireAnim, character.reloading, swingOf(character));
}

/** Applies the character's idle activity; returns false if there is none. */
function poseIdleActivity(
  model: CharacterModel & PosedLimbs,
  character: CharacterState,
  time: number,
): boolean {
  const { activity = '', moving, state, yaw, activityK } = character;
  if (moving || state !== 'ground' || !Object.hasOwn(pose.activity, activity)) return false;
  const { drop, back, apply } = pose.activity[activity as keyof typeof pose.activity];
  apply(model, time, activityK);
  const { position } = model.group;
  position.x += Math.sin(yaw) * back;
  position.y -= drop;
  position.z += Math.cos(yaw) * back;
  return true;
}
