// Tells the menu which actions apply to what the player aims at. This is advice: a click makes its own checks.
import { CONSTRUCTION_ACTIONS, type ConstructionAction } from './constructionSettings.ts';
import type { ConstructionState } from './constructionState.ts';
import { refusalsOf } from './permission.ts';
import { pickTarget } from './picking.ts';
import { type ConstructionTarget, isAlwaysFixed, isLive } from './target.ts';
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
  const refusalFor = refusals(state, target);
  return CONSTRUCTION_ACTIONS.map((id) => {
    const reason = refusalFor(id);
    return { id, label: LABELS[id], enabled: !reason, reason };
  });
}

/** Looks only once, for all actions, at what is joined to the target: every frame asks for them. */
function refusals(
  state: ConstructionState,
  target: ConstructionTarget | undefined,
): (action: ConstructionAction) => string {
  const { tool, world } = state;
  if (!tool.creator.allows('manipulate')) return () => 'Construction permission is disabled';
  if (!target) return () => 'Aim at your spawned object within 25 meters';
  const denial = refusalsOf(tool, target);
  const isHeld = isLive(world, target) && tool.isHeld(target.body);
  return (action) => {
    if (denial(action)) return 'Ownership, reach or package policy denies this operation';
    if (action === 'grab') return '';
    return isHeld ? 'Release the object first' : unsuitability(state, target, action);
  };
}

/** Why the action can't be done to such a thing; empty if it can. */
function unsuitability(
  { first }: ConstructionState,
  target: ConstructionTarget,
  action: ConstructionAction,
): string {
  if (action === 'wire') return wireRefusal(first, target);
  if (!target.body) return 'This object has no physical body';
  if (action !== 'freeze' && target.object?.definition.components.door) {
    return 'Controlled doors do not support dynamic physics or joints';
  }
  if (action === 'unfreeze' && isAlwaysFixed(target)) return 'This object always stays where it is put';
  return '';
}
