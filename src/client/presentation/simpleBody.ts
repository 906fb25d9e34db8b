// Bodies that don't move by themselves: their limbs are turned for them.
import type { Person } from '#simulation/characters/person.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { swingOf } from '../models/characters/motion/postures/holding.ts';
import { type PosedLimbs, pose } from '../models/characters/pose.ts';

const hasLimbs = (model: CharacterModel): model is CharacterModel & PosedLimbs =>
  [model.legL, model.legR, model.armL, model.armR].every((limb) => limb !== undefined);

export function poseSimpleBody(model: CharacterModel, person: Person): void {
  if (!hasLimbs(model)) return;
  const { time } = person.world;
  const { state, throwAnim, walkPhase, moving } = person;
  switch (state) {
    case 'ground':
    case 'deck':
      pose.stand(model, moving ? walkPhase : 0, throwAnim);
      if (!passTheTime(model, person, time)) hold(model, person);
      break;
    case 'seat':
      pose.seated(model, time, person.driving && moving);
      break;
    case 'air':
      pose.air(model, throwAnim);
      break;
    case 'swim':
      pose.swim(model, time, throwAnim);
      hold(model, person);
      break;
    case 'drown':
      pose.swim(model, time * 2, 0);
      break;
    case 'dead':
      pose.dead(model);
      break;
    case 'vehicle':
      break;
  }
  if (!person.alive || !person.crouching) return;
  model.group.position.y -= person.stanceDrop;
  model.legL.rotation.x = model.legR.rotation.x = -0.8 * person.crouch;
}

function hold(model: PosedLimbs, person: Person): void {
  pose.hold(model, person.item.def.kind, person.fireAnim, person.reloading, swingOf(person));
}

/** What somebody does who stands around. Answers whether it is anything. */
function passTheTime(model: CharacterModel & PosedLimbs, person: Person, time: number): boolean {
  const { activity = '', moving, state, yaw, activityK } = person;
  if (moving || state !== 'ground' || !Object.hasOwn(pose.activity, activity)) return false;
  const { drop, back, apply } = pose.activity[activity as keyof typeof pose.activity];
  apply(model, time, activityK);
  const { position } = model.group;
  position.x += Math.sin(yaw) * back;
  position.y -= drop;
  position.z += Math.cos(yaw) * back;
  return true;
}
