import { isCharacterModel } from '#content/characters/characterModels.ts';
import { outfitNamed } from '#content/stock/outfits.ts';
import { assert } from '#core/checks.ts';
import type { V } from '#core/vector.ts';
import type { NpcOperations } from '#game/npcs/npcOperations.ts';
import { equipRole } from '#game/roles/kit.ts';
import { lookFor } from '#game/roles/roleLook.ts';
import type { SpawnEntry } from '#game/sandbox/catalog/spawnEntry.ts';
import type { SpawnOptions } from '#game/sandbox/tools/sandboxHooks.ts';
import type { World } from '#game/world/world.ts';
import type { RoleLookup } from '#game/world/worldPackages.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { rollOutfit } from '#simulation/inventory/dressing.ts';
import type { ResolvedRole } from '#simulation/roles/role.ts';

/** 0xRRGGBB, by faction. */
const SHIRTS = new Map([
  ['hostile', 0xa74b41],
  ['friendly', 0x3d6685],
]);
const DEFAULT_SHIRT = 0x69806b;

export interface NpcRequest {
  /** Whom a follower follows, unless they are enemies. */
  readonly creator: Character;
  readonly at: V;
  readonly yaw: number;
  readonly faction: string;
  /** The role whose brain it gets, in place of the entry's. */
  readonly npcRole: string | undefined;
  readonly options: Partial<SpawnOptions>;
}

type NpcSpawner = (entry: SpawnEntry, request: NpcRequest) => Character;

/** Returns the function that creates the NPCs of spawn entries. A failure leaves no character behind. */
export function npcSpawner(world: World): NpcSpawner {
  const roleFor = roleResolver(world);
  return (entry, { creator, at, yaw, faction, npcRole, options }) => {
    const { content, label, modeRole } = entry;
    const role = roleFor(entry);
    const modelId = entry.modelId ?? (options.modelId || undefined);
    assert(modelId === undefined || isCharacterModel(modelId), `Unknown character model: ${modelId}`);
    const shirt = SHIRTS.get(faction) ?? DEFAULT_SHIRT;
    const character = world.addCharacter({ team: faction, shirt, role: content, modelId, name: label });
    try {
      character.role = content;
      character.placeOnGround(at);
      character.yaw = yaw;
      if (role) equipRole(character, role);
      if (character.capabilities.items && !(role && lookFor(role, faction).outfit)) {
        character.wear(rollOutfit(outfitNamed(content) ?? outfitNamed('civilian'), world.random, shirt));
      }
      if (options.ai !== false) {
        const api = world.packages.modeApi() as { readonly npc: NpcOperations };
        // A class of players may be no more than a kit, with which an NPC would stand idle.
        const isKit = modeRole && role?.class && !role.calm && role.behaviors.length === 0;
        const add = isKit ? world.packages.roles.resolve('soldier').behaviors : [];
        const brain = api.npc.brain(character, (modeRole && role) ?? npcRole ?? content, { add });
        // In a town, soldiers and guards would be gone within a minute. Civilians walk about all of it.
        brain.staysNearby = !brain.role.calm;
        const isFollower = brain.behaviors.some(({ id }) => id === 'npc.follow');
        if (isFollower && world.factions.relation(character, creator) !== 'hostile') {
          api.npc.follow(character, creator);
        }
      }
      return character;
    } catch (failure) {
      world.removeCharacter(character);
      throw failure;
    }
  };
}

/** Another mode's role is resolved in a preview of the registry, so that it doesn't join the running round. */
function roleResolver({ packages }: World): (entry: SpawnEntry) => ResolvedRole | undefined {
  const previews = new Map<string, RoleLookup>();
  return ({ content, modeRole }) => {
    if (!modeRole) return packages.roles.has(content) ? packages.roles.resolve(content) : undefined;
    const { mode, role } = modeRole;
    const roles = packages.modes[mode]?.roles;
    assert(roles && Object.hasOwn(roles, role), `Mode ${mode} has no role ${role}`);
    if (!previews.has(mode)) previews.set(mode, packages.roles.preview(mode, roles));
    return previews.get(mode)?.resolve(role);
  };
}
