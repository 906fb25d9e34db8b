import { V } from '#core/vector.ts';
import type { ConstructionAction } from './constructionSettings.ts';
import type { BuildTargetInfo, ConstructionOwner } from './constructionState.ts';
import { REACH_METRES } from './picking.ts';
import { type ConstructionTarget, isLive, poseOf } from './target.ts';

const eye = new V();

export const buildTargetInfo = (target: ConstructionTarget): BuildTargetInfo => ({
  kind: target.object ? 'object' : 'prop',
  owner: target.owner,
  label: target.label,
  position: poseOf(target).position.toArray(),
});

/** Unless the mode rules otherwise, participants may do anything to what they own, and grab props that nobody owns. */
export function isAllowed(
  tool: ConstructionOwner,
  target: ConstructionTarget,
  action: ConstructionAction,
): boolean {
  const { world, character, participant, creator } = tool;
  if (!character || !creator.allows('manipulate') || !isLive(world, target)) return false;
  const info = buildTargetInfo(target);
  if (character.eyeWorld(eye).distanceTo(new V(...info.position)) > REACH_METRES) return false;
  const isLooseProp = info.kind === 'prop' && info.owner === undefined;
  return tool.canBuild(info, action) ?? (info.owner === participant.id || (action === 'grab' && isLooseProp));
}

/** Whether the action is allowed, and no tool gun holds the target. */
export const isEditable = (
  tool: ConstructionOwner,
  target: ConstructionTarget,
  action: ConstructionAction,
): boolean => isAllowed(tool, target, action) && !tool.isHeld(target.body);
