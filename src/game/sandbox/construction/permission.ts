import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { ConstructionAction } from './constructionSettings.ts';
import type { BuildTargetInfo, ConstructionOwner } from './constructionState.ts';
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
 * Says why an action on the target is refused; empty if it is allowed. Unless the mode rules otherwise, participants may do
 * anything to what they own, and grab props that nobody owns. `reach` is in metres.
 */
export function refusalsOf(
  tool: ConstructionOwner,
  target: ConstructionTarget,
  reach = REACH_METRES,
): (action: ConstructionAction) => string {
  const { world, character, participant, creator } = tool;
  if (!character || !creator.allows('manipulate')) return () => 'the gravity tool is unavailable';
  if (!isLive(world, target)) return () => 'it no longer exists';
  const info = buildTargetInfo(world, target);
  const distance = character.eyeWorld(eye).distanceTo(new V(...info.position));
  if (distance > reach) {
    return () => `"${info.label}" lies ${Math.ceil(distance)} m away, and the tool gun reaches ${reach} m`;
  }
  const isLooseProp = info.kind === 'prop' && info.owner === undefined;
  return (action) => {
    const isOwn = info.owner === participant.id || (action === 'grab' && isLooseProp);
    return (tool.canBuild(info, action) ?? isOwn) ? '' : `"${info.label}" belongs to someone else`;
  };
}

export const refusalOf = (
  tool: ConstructionOwner,
  target: ConstructionTarget,
  action: ConstructionAction,
  reach?: number,
): string => refusalsOf(tool, target, reach)(action);

export const isAllowed = (...request: Parameters<typeof refusalOf>): boolean => !refusalOf(...request);

/** Like `refusalOf`, but also refuses what a tool gun holds. */
export const editRefusalOf = (...request: Parameters<typeof refusalOf>): string => {
  const [tool, target] = request;
  return refusalOf(...request) || (tool.isHeld(target.body) ? `someone is holding "${target.label}"` : '');
};

export const isEditable = (...request: Parameters<typeof refusalOf>): boolean => !editRefusalOf(...request);
