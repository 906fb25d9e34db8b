import type { BodyRegistry } from '#content/definitions/bodyRegistry.ts';
import { reportContentIssue } from '#content/packages/installedPackages.ts';
import type { CleanUp } from '#core/disposal.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { Restorable } from '#core/restorable.ts';
import type { NpcBehavior } from '#simulation/roles/behavior.ts';
import type { ResolvedRole } from '#simulation/roles/role.ts';
import { type RoleDefinition, type RolePatch, resolveRole } from './resolveRole.ts';
import { checkRole, checkRoleId } from './roleCheck.ts';
import { checkRoleContent } from './roleContent.ts';
import { type RoleLayer, type RoleProvenance, roleHistory } from './roleProvenance.ts';

/** What the role registry needs from the package manager. */
export interface RolePackages {
  /** Throws unless the package may register the name. */
  claim(packageId: string, kind: 'roles', name: string): void;
  /** Throws for an unknown id. */
  behavior(id: string): NpcBehavior;
  readonly bodies: Pick<BodyRegistry, 'get'>;
  /** All installed modes, including those that aren't playable in this world. */
  readonly modes: Readonly<Record<string, { readonly roles?: Roles } | undefined>>;
}

/** A mode's role specs by id, not yet validated. */
type Roles = Readonly<Record<string, object>>;

/** The registry's state. Entries are immutable, so a shallow copy of the collections is a snapshot. */
interface RegistryState {
  /** In listing order. */
  readonly definitions: Map<string, RoleDefinition>;
  /** Roles that packages have defined and that extend a role of a mode. They are available only while it runs. */
  readonly dormant: Map<string, RoleDefinition>;
  readonly patches: Map<string, readonly RolePatch[]>;
  /** Patches of mode roles, by `modeRoleKey`. */
  readonly modePatches: Map<string, readonly RolePatch[]>;
  /** The roles of the running mode. */
  readonly modeRoles: Set<string>;
  /** Cache of resolved roles. */
  readonly resolved: Map<string, ResolvedRole>;
}

const copyOf = (state?: RegistryState): RegistryState => ({
  definitions: new Map(state?.definitions),
  dormant: new Map(state?.dormant),
  patches: new Map(state?.patches),
  modePatches: new Map(state?.modePatches),
  modeRoles: new Set(state?.modeRoles),
  resolved: new Map(state?.resolved),
});

const modeOwner = (modeId: string): string => `mode.${modeId}`;
const modeRoleKey = (owner: string, id: string): string => `${owner}/${id}`;

/** The roles of one world: those of its packages and of the running mode. */
export class RoleRegistry implements Restorable {
  readonly #packages: RolePackages;
  #state = copyOf();
  /** Roles already validated. Installed content is never removed, so they needn't be rechecked after each package. */
  readonly #validated = new WeakSet<ResolvedRole>();

  constructor(packages: RolePackages) {
    this.#packages = packages;
  }

  capture(): CleanUp {
    const state = copyOf(this.#state);
    return () => {
      this.#state = copyOf(state);
    };
  }

  /** Invalidates the cached role and all roles derived from it. */
  #invalidate(id: string): void {
    const { resolved } = this.#state;
    for (const [cachedId, { chain }] of resolved) if (chain.includes(id)) resolved.delete(cachedId);
  }

  #addPatch(patches: RegistryState['patches'], key: string, id: string, patch: RolePatch): void {
    patches.set(key, [...(patches.get(key) ?? []), patch]);
    this.#invalidate(id);
  }

  /** Claims and defines a role for a package. */
  define(packageId: string, id: string, spec: object): void {
    this.#packages.claim(packageId, 'roles', id);
    this.add(packageId, id, spec);
  }

  /** Defines a role without a claim. */
  add(owner: string, id: string, spec: object): void {
    checkRoleId(id);
    checkRole(spec, `Role ${id} (package ${owner})`);
    this.#state.definitions.set(id, { owner, spec });
    this.#invalidate(id);
  }

  /** Patches a role, and so every role derived from it. */
  patch(packageId: string, id: string, changes: object): void {
    if (!this.has(id)) {
      throw new Error(
        `Package ${packageId} extends role "${id}", which doesn't exist (yet: require the package that defines it)`,
      );
    }
    const subject = `Package ${packageId} patch of role ${id}`;
    checkRole(changes, subject);
    if (changes.extends !== undefined) {
      throw new Error(
        `${subject}: use define with extends to create a derived role; patches cannot change ancestry`,
      );
    }
    this.#addPatch(this.#state.patches, id, id, { package: packageId, changes });
  }

  /** Legacy alias of `patch`. */
  extend(packageId: string, id: string, changes: object): void {
    this.patch(packageId, id, changes);
  }

  /** Patches a mode's role; applies whenever that mode runs. */
  patchMode(packageId: string, modeId: string, id: string, changes: object): void {
    const { modes } = this.#packages;
    const roles = Object.hasOwn(modes, modeId) ? modes[modeId]?.roles : undefined;
    if (!roles || !Object.hasOwn(roles, id)) {
      throw new Error(`Package ${packageId}: mode ${modeId} does not define role ${id}`);
    }
    checkRole(changes, `Package ${packageId} patch of ${modeId}/${id}`);
    if (changes.extends !== undefined) throw new Error('Mode role patches cannot change ancestry');
    const key = modeRoleKey(modeOwner(modeId), id);
    this.#addPatch(this.#state.modePatches, key, id, { package: packageId, changes });
  }

  has(id: string): boolean {
    return this.#state.definitions.has(id);
  }

  list(): string[] {
    return [...this.#state.definitions.keys()];
  }

  /** The id of the package that defined the role, or "mode." plus the mode id. */
  owner(id: string): string | undefined {
    return this.#state.definitions.get(id)?.owner;
  }

  /** The role's patches, in order of application. */
  patchesFor(id: string): readonly RolePatch[] {
    const { patches, modePatches, modeRoles } = this.#state;
    const own = patches.get(id) ?? [];
    const owner = modeRoles.has(id) && this.owner(id);
    return owner ? [...own, ...(modePatches.get(modeRoleKey(owner, id)) ?? [])] : own;
  }

  resolve(id: string): ResolvedRole {
    return this.#resolve(id, []);
  }

  #resolve(id: string, descendants: readonly string[]): ResolvedRole {
    const { resolved, definitions } = this.#state;
    const known = resolved.get(id);
    if (known) return known;
    const definition = definitions.get(id);
    if (!definition) throw new Error(`No role "${id}"`);
    if (descendants.includes(id)) throw new Error(`Role "${id}" extends itself`);
    const { extends: parent } = definition.spec;
    const base = parent === undefined ? undefined : this.#resolve(parent, [...descendants, id]);
    const behaviorNamed = (name: string) => this.#packages.behavior(name);
    const role = resolveRole(id, definition, this.patchesFor(id), base, behaviorNamed);
    resolved.set(id, role);
    return role;
  }

  /** Returns which package set which fields of the role. */
  inspect(id: string): RoleProvenance {
    const { owner, chain } = this.resolve(id);
    const layers = chain.flatMap((role): RoleLayer[] => {
      const { owner: by = owner, spec = {} } = this.#state.definitions.get(role) ?? {};
      const patches = this.patchesFor(role);
      return [
        { role, package: by, kind: 'definition', spec },
        ...patches.map(
          ({ package: by, changes }): RoleLayer => ({ role, package: by, kind: 'patch', spec: changes }),
        ),
      ];
    });
    return { id, owner, chain: [...chain], ...roleHistory(layers) };
  }

  /** Resolves the role; throws if it references content that isn't installed. */
  validateRole(id: string): ResolvedRole {
    try {
      const role = this.resolve(id);
      checkRoleContent(role, this.#packages.bodies);
      this.#validated.add(role);
      return role;
    } catch (failure) {
      const patches = [...this.#state.patches.values()].flat();
      const patching = [...new Set(patches.map(({ package: by }) => by))].join(', ');
      const origin = `package ${this.owner(id) ?? null}${patching && `; installed patches: ${patching}`}`;
      const reason = reasonOf(failure).replace(`Role ${id} (package ${this.owner(id)}): `, '');
      throw new Error(`Role ${id} (${origin}): ${reason}`, { cause: failure });
    }
  }

  /** Throws if a role is invalid while that mode runs; by default, none does. */
  validateAll(modeId?: string): void {
    this.#suspendRoles(modeId);
    const problems: string[] = [];
    for (const id of this.list()) {
      const known = this.#state.resolved.get(id);
      if (known && this.#validated.has(known)) continue;
      try {
        this.validateRole(id);
      } catch (failure) {
        problems.push(reasonOf(failure));
      }
    }
    if (problems.length > 0) throw new Error(`Invalid NPC roles:\n${problems.join('\n')}`);
  }

  /** Makes the roles dormant that extend one of a mode that isn't running. */
  #suspendRoles(modeId?: string): void {
    const { definitions, dormant } = this.#state;
    // Modes may register such roles when they are installed; addons can only define them during a round.
    const maySuspend = (owner: string): boolean =>
      modeId === undefined
        ? owner.startsWith(modeOwner(''))
        : owner.toLowerCase() !== modeOwner(modeId).toLowerCase();
    for (const [id, definition] of definitions) {
      const { owner, spec } = definition;
      if (spec.extends === undefined || definitions.has(spec.extends) || !maySuspend(owner)) continue;
      dormant.set(id, definition);
      definitions.delete(id);
      // Roles before this one may extend it.
      this.#suspendRoles(modeId);
      return;
    }
  }

  /** The roles that players may pick as their class. */
  classes(ids: readonly string[] = this.list()): ResolvedRole[] {
    return ids
      .filter((id) => this.has(id))
      .map((id) => this.resolve(id))
      .filter((role) => role.class);
  }

  /** Replaces the previous mode's roles with this mode's. Atomic: on error, the previous ones stay. */
  useModeRoles(modeId: string, roles: Roles = {}): void {
    const restore = this.capture();
    const { definitions, dormant, modeRoles } = this.#state;
    try {
      for (const id of modeRoles) {
        definitions.delete(id);
        this.#invalidate(id);
      }
      modeRoles.clear();
      for (const [id, definition] of dormant) definitions.set(id, definition);
      dormant.clear();
      for (const [id, spec] of Object.entries(roles)) {
        const owner = this.owner(id);
        if (owner !== undefined) {
          throw new Error(
            `Mode ${modeId} defines role "${id}", which package ${owner} already provides (extend it with a new id)`,
          );
        }
        this.add(modeOwner(modeId), id, spec);
        modeRoles.add(id);
      }
      try {
        this.validateAll(modeId);
      } catch {
        for (const id of modeRoles) this.#removeInvalidPatches(modeId, id);
        this.validateAll(modeId);
      }
    } catch (failure) {
      restore();
      throw failure;
    }
  }

  /** Removes and reports a mode role's invalid patches, whose packages would otherwise make the mode unavailable. */
  #removeInvalidPatches(modeId: string, id: string): void {
    const { modePatches } = this.#state;
    const key = modeRoleKey(modeOwner(modeId), id);
    const isValid = (patch: RolePatch): boolean => {
      try {
        // Alone, since the mode's own role or a role that it extends may be the invalid one.
        const definition = { owner: patch.package, spec: {} };
        const role = resolveRole(id, definition, [patch], undefined, (name) => this.#packages.behavior(name));
        checkRoleContent(role, this.#packages.bodies);
        return true;
      } catch (failure) {
        const change = `Package ${patch.package}: its patch of ${modeId}/${id} is ignored`;
        reportContentIssue(`${change}: ${reasonOf(failure)}`);
        return false;
      }
    };
    modePatches.set(key, (modePatches.get(key) ?? []).filter(isValid));
    this.#invalidate(id);
  }

  /** Returns a copy of the registry with that mode's roles instead of the running mode's. */
  preview(modeId: string, roles?: Roles): RoleRegistry {
    const preview = new RoleRegistry(this.#packages);
    preview.#state = copyOf(this.#state);
    preview.useModeRoles(modeId, roles);
    return preview;
  }
}
