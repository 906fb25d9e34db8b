// The package API for bodies, roles and NPCs.
import {
  type AuthoredBody,
  BODY_FIELDS,
  type BodyDefinition,
  HUMAN_BODY,
} from '#content/definitions/bodyDefinition.ts';
import { reportMisspelling, reportMistake } from '#content/packages/reportMistake.ts';
import { freezeData } from '#core/plainData.ts';
import { createNpcOperations, type NpcOperations } from '#game/npcs/npcOperations.ts';
import { roleMistakes } from '#game/roles/roleMistakes.ts';
import type { RoleProvenance } from '#game/roles/roleProvenance.ts';
import { registerRoleSpawn } from '#game/sandbox/catalog/registerSpawns.ts';
import { BASE_SOURCE } from '#game/sandbox/catalog/spawnEntry.ts';
import type { Brain } from '#simulation/npc/brain/brain.ts';
import type { GivenBehavior, NpcBehavior } from '#simulation/roles/behavior.ts';
import type { ResolvedRole, RoleSpec } from '#simulation/roles/role.ts';
import type { PackageScope } from '../packageScope.ts';

export interface BodyApi {
  /** Defines a body, as overrides of the human one. */
  define(id: string, definition: AuthoredBody): BodyDefinition;
  get(id: string): BodyDefinition;
  has(id: string): boolean;
  list(): string[];
}

export interface NpcApi<Context> extends NpcOperations<Context> {
  readonly behaviors: {
    /** Returns the normalized behaviour. */
    define(behavior: GivenBehavior<Brain, Context>): NpcBehavior<Brain, Context>;
    get(id: string): NpcBehavior<Brain, Context>;
  };
  readonly roles: {
    define(id: string, spec: RoleSpec<Brain, Context>): void;
    /** Patches a role, and so every role derived from it. */
    patch(id: string, changes: RoleSpec<Brain, Context>): void;
    /** Legacy alias of `patch`. */
    extend(id: string, changes: RoleSpec<Brain, Context>): void;
    /** Patches a mode's role; applies whenever that mode runs. */
    patchMode(modeId: string, id: string, changes: RoleSpec<Brain, Context>): void;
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
      const body = host.bodies.define(id, definition);
      reportMisspelling(`bodies "${id}"`, definition, BODY_FIELDS);
      return body;
    },
    get: (id) => host.bodies.get(id),
    has: (id) => host.bodies.has(id),
    list: () => host.bodies.list(),
  });

/** `context` returns what the behaviours of this package's NPCs receive. */
export function createNpcApi<Context>(
  { host, id: owner, core, spawnSource }: PackageScope,
  context: () => Context,
): NpcApi<Context> {
  const { roles } = host;
  const patch = (id: string, changes: RoleSpec): void => {
    host.requireUsable(owner);
    roles.patch(owner, id, changes);
    roleMistakes(`The patch of the role "${id}"`, changes, true).forEach(reportMistake);
  };
  return freezeData<NpcApi<Context>>({
    ...createNpcOperations(host.world, (id) => host.behavior(id), context),
    behaviors: {
      define: (behavior) => host.defineBehavior(owner, behavior),
      get: (id) => host.behavior(id),
    },
    roles: {
      define(id, spec) {
        roles.define(owner, id, spec);
        roleMistakes(`roles "${id}"`, spec).forEach(reportMistake);
        // An unknown body is reported when the installation validates the roles.
        const body = host.bodies.definitions.get(spec.body ?? '') ?? HUMAN_BODY;
        registerRoleSpawn(id, spec, {
          height: body.height,
          radius: body.radius,
          ...(body.visual && { previewBody: body }),
          ...(core ? BASE_SOURCE : spawnSource),
        });
      },
      patch,
      extend: patch,
      patchMode(modeId, id, changes) {
        host.requireUsable(owner);
        roles.patchMode(owner, modeId, id, changes);
        roleMistakes(`The patch of the role "${id}"`, changes, true).forEach(reportMistake);
      },
      inspect: (id) => roles.inspect(id),
      has: (id) => roles.has(id),
      list: () => roles.list(),
      get: (id) => roles.resolve(id),
    },
  });
}
