import { reportMisspelling } from '#content/packages/reportMistake.ts';
import { requireAuthority } from '#core/serverAuthority.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { Brain, type BrainInspection, type BrainOptions } from '#simulation/npc/brain/brain.ts';
import type { NpcBehavior } from '#simulation/roles/behavior.ts';
import type { BehaviorEntry, ResolvedRole } from '#simulation/roles/role.ts';
import { replaceRoleKit, roleOf, validateNpcAssignment } from '../roles/kit.ts';
import { PROFILE_FIELDS } from '../roles/roleMistakes.ts';
import type { World } from '../world/world.ts';
import { installController } from './installController.ts';
import { type NpcSpawnOptions, spawnNpc } from './spawnNpc.ts';

export interface NpcBrainOptions<Context = unknown> extends Omit<BrainOptions, 'role' | 'ctx' | 'add'> {
  /** Further behaviours, inline or by id. One with the id of a role behaviour takes its place. */
  readonly add?: readonly BehaviorEntry<Brain, Context>[];
}

/** Creates and changes NPCs on behalf of a package or mode. A refused call changes nothing. */
export interface NpcOperations<Context = unknown> {
  /** Gives an NPC another role: its brain, and its kit in place of everything that it has. */
  assign(character: Character, roleId: string, options?: NpcBrainOptions<Context>): Brain;
  /** Describes the last decision of the character's brain. */
  inspect(character: Character): BrainInspection | undefined;
  /** Gives a character the brain of a role, in place of its previous one. */
  brain(character: Character, role: string | ResolvedRole, options?: NpcBrainOptions<Context>): Brain;
  /** Sets or clears the leader. Returns false if the character has no role brain. */
  follow(character: Character, leader?: Character | null): boolean;
  spawn(options?: NpcSpawnOptions<NpcBrainOptions<Context>>): Character;
}

export const inspectNpc = ({ brain }: Character): BrainInspection | undefined =>
  brain instanceof Brain ? brain.inspect() : undefined;

export function followLeader({ brain }: Character, leader?: Character | null): boolean {
  if (!(brain instanceof Brain)) return false;
  brain.leader = leader ?? undefined;
  return true;
}

/** `context` returns what the behaviours of the new brains receive. */
export function createNpcOperations<Context>(
  world: World,
  behaviorNamed: (id: string) => NpcBehavior,
  context: () => Context,
): NpcOperations<Context> {
  const brain: NpcOperations<Context>['brain'] = (character, role, options = {}) => {
    requireAuthority(world, 'NPCs');
    const resolved = roleOf(world, role);
    reportMisspelling(`The NPC's role "${resolved.id}"`, options.profile, PROFILE_FIELDS, 'profile.');
    const add = options.add?.map((entry) => (typeof entry === 'string' ? behaviorNamed(entry) : entry));
    const created = new Brain(character, world, { ...options, role: resolved, ctx: context(), add });
    installController(world, created);
    return created;
  };
  return {
    assign(character, roleId, options) {
      const role = validateNpcAssignment(character, roleId);
      const created = brain(character, role, options);
      replaceRoleKit(character, role);
      return created;
    },
    inspect: inspectNpc,
    brain,
    follow: followLeader,
    spawn: (options = {}) =>
      spawnNpc(world, options, (character, role) =>
        brain(character, role, { squad: options.squad, ...options.brain }),
      ),
  };
}
