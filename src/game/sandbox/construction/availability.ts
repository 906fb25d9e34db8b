// Tells the menu which actions apply to what the player aims at. This is advice: a click makes its own checks.
import { CONSTRUCTION_ACTIONS, type ConstructionAction } from './constructionSettings.ts';
import type { ConstructionState } from './constructionState.ts';
import { isAllowed } from './permission.ts';
import { pickTarget } from './picking.ts';
import { type ConstructionTarget, isAlwaysFixed } from './target.ts';
import { wireRefusal } from './wiring.ts';

export interface ActionAvailability {
  readonly id: ConstructionAction;
  readonly label: string;
  readonly enabled: boolean;
  /** Empty when enabled. */
  readonly reason: string;
}

const LABELS: Readonly<Record<ConstructionAction, string>> = {
  grab: 'Move / rotate (physics grab for dynamic objects)',
  freeze: 'Freeze',
  unfreeze: 'Unfreeze',
  weld: 'Weld',
  hinge: 'Hinge',
  rope: 'Rope',
  wire: 'Wire',
};

export function availability(state: ConstructionState): ActionAvailability[] {
  const { tool, world, move } = state;
  const target = move?.target ?? tool.held?.target ?? pickTarget(world, tool.character);
  const isPermitted = tool.creator.allows('manipulate');
  return CONSTRUCTION_ACTIONS.map((id) => {
    const reason = isPermitted ? refusal(state, target, id) : 'Construction permission is disabled';
    return { id, label: LABELS[id], enabled: !reason, reason };
  });
}

function refusal(
  state: ConstructionState,
  target: ConstructionTarget | undefined,
  action: ConstructionAction,
): string {
  const { tool } = state;
  if (!target) return 'Aim at your spawned object within 25 meters';
  if (!isAllowed(tool, target, action)) return 'Ownership, reach or package policy denies this operation';
  if (action === 'grab') return '';
  if (tool.isHeld(target.body)) return 'Release the object first';
  if (action === 'wire') return wireRefusal(state.first, target);
  if (!target.body) return 'This object has no physical body';
  if (action !== 'freeze' && target.object?.definition.components.door) {
    return 'Controlled doors do not support dynamic physics or joints';
  }
  if (action === 'unfreeze' && isAlwaysFixed(target)) return 'This object always stays where it is put';
  return '';
}
