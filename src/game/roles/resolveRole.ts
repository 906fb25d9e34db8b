import { freezeData } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { NpcBehavior } from '#simulation/roles/behavior.ts';
import { CALM_REACTIONS } from '#simulation/roles/reactions.ts';
import type { ResolvedRole, RoleSpec } from '#simulation/roles/role.ts';
import { applyLayer, EMPTY_ROLE, type RoleDraft } from './applyLayer.ts';

export interface RoleDefinition {
  /** A package id, or "mode." plus a mode id. */
  readonly owner: string;
  readonly spec: RoleSpec;
}

export interface RolePatch {
  readonly package: string;
  readonly changes: RoleSpec;
}

/** Runs the function, and prefixes any error's message with the context. */
function withErrorContext<Result>(context: string, run: () => Result): Result {
  try {
    return run();
  } catch (failure) {
    throw new Error(`${context}: ${reasonOf(failure)}`, { cause: failure });
  }
}

/** Resolves a role from its base role, its definition and its patches. */
export function resolveRole(
  id: string,
  { owner, spec }: RoleDefinition,
  patches: readonly RolePatch[],
  base: ResolvedRole | undefined,
  behaviorNamed: (id: string) => NpcBehavior,
): ResolvedRole {
  let draft: RoleDraft = { ...(base ?? EMPTY_ROLE), calm: undefined };
  draft = withErrorContext(`Role ${id} (package ${owner})`, () =>
    applyLayer(draft, spec, spec.behaviors, behaviorNamed),
  );
  for (const { package: by, changes } of patches) {
    draft = withErrorContext(`Role ${id}, patch by package ${by}`, () =>
      applyLayer(draft, changes, changes.add ?? changes.behaviors, behaviorNamed),
    );
  }
  // These two aren't validated elsewhere, and all displays rely on them.
  const label = typeof draft.label === 'string' ? draft.label : roleLabel(id);
  const short = typeof draft.short === 'string' ? draft.short : [...label].slice(0, 3).join('').toUpperCase();
  const reaction = draft.reaction ?? 'defend';
  const { calm = CALM_REACTIONS.includes(reaction) } = draft;
  const chain = [...(base?.chain ?? []), id];
  // A shallow freeze: the behaviour objects belong to their packages.
  Object.freeze(draft.behaviors);
  return freezeData({ ...draft, id, chain, owner, label, short, name: label, reaction, calm });
}

/** The default label of a role: "city.night_guard" becomes "City Night Guard". */
export const roleLabel = (id: string): string =>
  id.replace(
    /(^|[. :_-])([a-z])/g,
    (_match, before: string, letter: string) => (before && ' ') + letter.toUpperCase(),
  );
