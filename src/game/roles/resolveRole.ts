import { freezeData } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { NpcBehavior } from '#simulation/npc/behavior.ts';
import { CALM_REACTIONS } from '#simulation/npc/reactions.ts';
import type { ResolvedRole, RoleSpec } from '#simulation/npc/role.ts';
import { applyLayer, EMPTY_ROLE, type RoleDraft } from './applyLayer.ts';

export interface RoleDefinition {
  /** A package, or "mode." and the id of a mode. */
  readonly owner: string;
  readonly spec: RoleSpec;
}

export interface RolePatch {
  readonly package: string;
  readonly changes: RoleSpec;
}

/** Runs it, and says of a failure whose it is. */
export function blaming<Result>(whose: string, run: () => Result): Result {
  try {
    return run();
  } catch (failure) {
    throw new Error(`${whose}: ${reasonOf(failure)}`, { cause: failure });
  }
}

/** Works a role out from the one that it extends, its definition, and what packages changed about it since. */
export function resolveRole(
  id: string,
  { owner, spec }: RoleDefinition,
  patches: readonly RolePatch[],
  base: ResolvedRole | undefined,
  behaviorNamed: (id: string) => NpcBehavior,
): ResolvedRole {
  let draft: RoleDraft = { ...(base ?? EMPTY_ROLE), calm: undefined };
  draft = blaming(`Role ${id} (package ${owner})`, () =>
    applyLayer(draft, spec, spec.behaviors, behaviorNamed),
  );
  for (const { package: by, changes } of patches) {
    draft = blaming(`Role ${id}, patch by package ${by}`, () =>
      applyLayer(draft, changes, changes.add ?? changes.behaviors, behaviorNamed),
    );
  }
  // Nobody checks these two, and all displays rely on them.
  const label = typeof draft.label === 'string' ? draft.label : roleLabel(id);
  const short = typeof draft.short === 'string' ? draft.short : [...label].slice(0, 3).join('').toUpperCase();
  const reaction = draft.reaction ?? 'defend';
  const { calm = CALM_REACTIONS.includes(reaction) } = draft;
  const chain = [...(base?.chain ?? []), id];
  // The behaviours themselves belong to their packages.
  Object.freeze(draft.behaviors);
  return freezeData({ ...draft, id, chain, owner, label, short, name: label, reaction, calm });
}

/** What a role is called that nobody gave a name: "city.night_guard" is "City Night Guard". */
export const roleLabel = (id: string): string =>
  id.replace(
    /(^|[. :_-])([a-z])/g,
    (_match, before: string, letter: string) => (before && ' ') + letter.toUpperCase(),
  );
