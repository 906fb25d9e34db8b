import { assert } from '#core/checks.ts';
import type { World } from '#game/world/world.ts';
import { indexProp } from '#simulation/objects/physics/frozenProps.ts';
import type { ConstructionState } from './constructionState.ts';
import { editEntry } from './history.ts';
import { loadOf, moveWithLoad } from './moveLoad.ts';
import { returnRefusal } from './moveProblem.ts';
import { editRefusalOf } from './permission.ts';
import { type ConstructionTarget, isAlwaysFixed, isLive, poseOf, stopBody } from './target.ts';

/** Metres and radians. What has moved and turned less is still where it was. */
const MAX_DRIFT = 0.3;

/** Makes the target's body fixed, or dynamic again. */
function setFrozen(world: World, { object, prop }: ConstructionTarget, frozen: boolean): void {
  if (object) world.objects.freeze(object.handle, frozen);
  if (!prop) return;
  const { body, physics } = prop;
  const { Fixed, Dynamic } = physics.R.RigidBodyType;
  body.setBodyType(frozen ? Fixed : Dynamic, true);
  stopBody(body);
  indexProp(world, prop);
}

/** One click of the freeze or unfreeze action. */
export function useFreeze(state: ConstructionState, target: ConstructionTarget): void {
  const { tool, world, action } = state;
  const { body, label } = target;
  assert(body, 'This object has no physical body');
  assert(!tool.isHeld(body), 'Release this object before changing its frozen state');
  const frozen = action === 'freeze';
  if (frozen !== body.isDynamic()) return;
  assert(frozen || !isAlwaysFixed(target), `${label} always stays where it is put`);
  const before = poseOf(target);
  const load = loadOf(world, target);
  const hasLeft = () => {
    const { position, rotation } = poseOf(target);
    const drift = Math.max(position.distanceTo(before.position), rotation.angleTo(before.rotation));
    return !frozen && drift > MAX_DRIFT;
  };
  setFrozen(world, target, frozen);
  tool.say(`${label}: ${frozen ? 'frozen in place' : 'unfrozen'}`);
  state.remember(
    editEntry({
      exists: () => isLive(world, target),
      refusal: () =>
        editRefusalOf(tool, target, action) ?? (hasLeft() ? returnRefusal(world, target, before) : undefined),
      revert() {
        setFrozen(world, target, !frozen);
        // What was unfrozen has fallen or rolled away.
        if (!frozen) moveWithLoad(world, target, before, load);
      },
    }),
  );
}
