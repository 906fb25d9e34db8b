// The package API for bodies, roles and NPC behaviours.
import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import { freezeData } from '#core/plainData.ts';
import type { RoleProvenance } from '#game/roles/roleProvenance.ts';
import type { GivenBehavior, NpcBehavior } from '#simulation/roles/behavior.ts';
import type { ResolvedRole, RoleSpec } from '#simulation/roles/role.ts';
import type { PackageScope } from '../packageScope.ts';

export interface BodyApi {
  /** Defines a body, as overrides of the human one. */
  define(id: string, definition: object): BodyDefinition;
  get(id: string): BodyDefinition;
  has(id: string): boolean;
  list(): string[];
}

export interface NpcApi {
  readonly behaviors: {
    /** Returns the normalized behaviour. */
    define(behavior: GivenBehavior): NpcBehavior;
    get(id: string): NpcBehavior;
  };
  readonly roles: {
    define(id: string, spec: RoleSpec): void;
    /** Patches a role, and so every role derived from it. */
    patch(id: string, changes: RoleSpec): void;
    /** Legacy alias of `patch`. */
    extend(id: string, changes: RoleSpec): void;
    /** Patches a mode's role; applies whenever that mode runs. */
    patchMode(modeId: string, id: string, changes: RoleSpec): void;
    /** Returns which package set which fields of the role. */
    inspect(id: string): RoleProvenance;
    has(id: string): boolean;
    list(): string[];
    /** The resolved role, including inherited fields. */
    get(id: string): ResolvedRole;
  };
}

export const createBodyApi = ({ host, id: owner }: PackageScope): BodyApi =>
  freezeData<BodyApi>({
    define(id, definition) {
      host.claim(owner, 'bodies', id);
      return host.bodies.define(id, definition);
    },
    get: (id) => host.bodies.get(id),
    has: (id) => host.bodies.has(id),
    list: () => host.bodies.list(),
  });

export function createNpcApi({ host, id: owner }: PackageScope): NpcApi {
  const { roles } = host;
  const patch = (id: string, changes: RoleSpec): void => {
    host.requireUsable(owner);
    roles.patch(owner, id, changes);
  };
  return freezeData<NpcApi>({
    behaviors: {
      define: (behavior) => host.defineBehavior(owner, behavior),
      get: (id) => host.behavior(id),
    },
    roles: {
      define: (id, spec) => roles.define(owner, id, spec),
      patch,
      extend: patch,
      patchMode(modeId, id, changes) {
        host.requireUsable(owner);
        roles.patchMode(owner, modeId, id, changes);
      },
      inspect: (id) => roles.inspect(id),
      has: (id) => roles.has(id),
      list: () => roles.list(),
      get: (id) => roles.resolve(id),
    },
  });
}
