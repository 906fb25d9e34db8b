import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { ConstructionAction } from './constructionSettings.ts';
import type { BuildTargetInfo, ConstructionOwner } from './constructionState.ts';
import type { Refusal } from './history.ts';
import { REACH_METRES } from './picking.ts';
import { type ConstructionTarget, isLive, joinedTargets, poseOf } from './target.ts';

const eye = new V();

export const buildTargetInfo = (world: World, target: ConstructionTarget): BuildTargetInfo => ({
  kind: target.object ? 'object' : 'prop',
  owner: target.owner ?? joinedTargets(world, target.body).find(({ owner }) => owner !== undefined)?.owner,
  label: target.label,
  position: poseOf(target).position.toArray(),
});

/**
 * Says why an action on the target is refused; undefined if it is allowed. Unless the mode rules otherwise, participants
 * may do anything to what they own, and grab props that nobody owns. `reach` is in metres.
 */
export function refusalsOf(
  tool: ConstructionOwner,
  target: ConstructionTarget,
  reach = REACH_METRES,
): (action: ConstructionAction) => Refusal | undefined {
  const { world, character, participant, creator } = tool;
  if (!character || !creator.allows('manipulate'))
    return () => ({ reason: 'the gravity tool is unavailable' });
  if (!isLive(world, target)) return () => ({ reason: 'it no longer exists' });
  const info = buildTargetInfo(world, target);
  const distance = character.eyeWorld(eye).distanceTo(new V(...info.position));
  if (distance > reach) {
    const reason = `"${info.label}" lies ${Math.ceil(distance)} m away, and the tool gun reaches ${reach} m`;
    return () => ({ reason });
  }
  const isLooseProp = info.kind === 'prop' && info.owner === undefined;
  return (action) => {
    const isOwn = info.owner === participant.id || (action === 'grab' && isLooseProp);
    if (tool.canBuild(info, action) ?? isOwn) return undefined;
    return { reason: `"${info.label}" belongs to someone else`, isLasting: !isOwn };
  };
}

export const refusalOf = (
  tool: ConstructionOwner,
  target: ConstructionTarget,
  action: ConstructionAction,
  reach?: number,
): Refusal | undefined => refusalsOf(tool, target, reach)(action);

export const isAllowed = (...request: Parameters<typeof refusalOf>): boolean => !refusalOf(...request);

/** Like `refusalOf`, but also refuses what a tool gun holds. */
export const editRefusalOf = (...request: Parameters<typeof refusalOf>): Refusal | undefined => {
  const [tool, target] = request;
  const refusal = refusalOf(...request);
  if (refusal || !tool.isHeld(target.body)) return refusal;
  return { reason: `someone is holding "${target.label}"` };
};

export const isEditable = (...request: Parameters<typeof refusalOf>): boolean => !editRefusalOf(...request);
