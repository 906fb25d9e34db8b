import { cloneData } from '#core/plainData.ts';
import { type NpcBehavior, normalizeBehavior } from '#simulation/roles/behavior.ts';
import {
  type BehaviorEntry,
  CHARACTER_FIELDS,
  type CharacterFields,
  type ResolvedRole,
  type RoleLook,
  type RoleSpec,
} from '#simulation/roles/role.ts';

type Merged = 'behaviors' | 'weights' | 'profile' | 'targeting' | 'look' | 'looks' | 'abilities' | 'class';

/** A partially resolved role. */
export interface RoleDraft extends CharacterFields, Pick<ResolvedRole, Merged> {
  /** Set only by this role's own layers; not inherited. */
  readonly calm?: boolean;
}

const NOTHING = Object.freeze(Object.create(null));

export const EMPTY_ROLE: RoleDraft = {
  behaviors: [],
  weights: NOTHING,
  profile: NOTHING,
  look: NOTHING,
  looks: NOTHING,
  abilities: NOTHING,
};

/** Returns the draft with one more definition or patch applied. */
export function applyLayer(
  role: RoleDraft,
  change: RoleSpec,
  additions: readonly BehaviorEntry[] | undefined,
  behaviorNamed: (id: string) => NpcBehavior,
): RoleDraft {
  const { calm = role.calm, targeting = role.targeting, class: playable } = change;
  const reaction = role.reaction ?? (calm === undefined ? undefined : calm ? 'flee' : 'defend');
  const fields = Object.fromEntries(CHARACTER_FIELDS.map((field) => [field, change[field]]));
  return {
    ...role,
    ...(reaction && { reaction }),
    ...overlay({}, fields),
    calm,
    targeting: targeting ?? undefined,
    behaviors: changeBehaviors(role.behaviors, change.remove, additions, behaviorNamed),
    weights: overlay(role.weights, change.weights),
    profile: overlay(role.profile, change.profile),
    abilities: overlay(role.abilities, change.abilities, [null, false]),
    look: overlay(overlay(role.look, change.look), { outfit: change.outfit }),
    looks: changeLooks(role.looks, change.looks),
    class: playable === null ? undefined : playable ? overlay(role.class, playable) : role.class,
  };
}

function changeBehaviors(
  behaviors: readonly NpcBehavior[],
  remove: readonly string[] = [],
  additions: readonly BehaviorEntry[] = [],
  behaviorNamed: (id: string) => NpcBehavior,
): readonly NpcBehavior[] {
  const byId = new Map(behaviors.map((behavior) => [behavior.id, behavior]));
  for (const id of remove) byId.delete(id);
  for (const entry of additions) {
    const behavior = typeof entry === 'string' ? behaviorNamed(entry) : normalizeBehavior(entry);
    byId.set(behavior.id, behavior);
  }
  return [...byId.values()];
}

function changeLooks(looks: ResolvedRole['looks'], changes: RoleSpec['looks'] = {}): ResolvedRole['looks'] {
  const merged = Object.entries(changes).map(([faction, look]) => [
    faction,
    look && overlay<RoleLook>(looks[faction], look),
  ]);
  return overlay(looks, Object.fromEntries(merged), [null]);
}

/**
 * Returns the entries overlaid with the changes; a change whose value is in `removalValues` deletes its key. Packages
 * choose the keys, so the result has no prototype. Values are cloned, because the result is later frozen.
 */
function overlay<Entries extends object>(
  entries: Entries | undefined,
  changes: object = {},
  removalValues: readonly unknown[] = [],
): Entries {
  const merged: Record<string, unknown> = Object.assign(Object.create(null), entries);
  for (const [name, value] of Object.entries(changes)) {
    if (removalValues.includes(value)) Reflect.deleteProperty(merged, name);
    else if (value !== undefined) merged[name] = cloneData(value);
  }
  return merged as Entries;
}
