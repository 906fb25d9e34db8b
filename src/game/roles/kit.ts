// Equips characters from their role, players and NPCs alike.
import { HUMAN_BODY } from '#content/definitions/bodyDefinition.ts';
import { INVENTORY } from '#content/stock/inventory.ts';
import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { ownValue } from '#core/plainData.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { CharacterWorld } from '#simulation/characters/characterWorld.ts';
import { rollOutfit } from '#simulation/inventory/dressing.ts';
import type { ResolvedRole } from '#simulation/roles/role.ts';
import { lookFor, showRole } from './roleLook.ts';

/** Resolves a role id; a resolved role passes through. */
export function roleOf(
  { packages }: Pick<CharacterWorld, 'packages'>,
  role: ResolvedRole | string,
): ResolvedRole {
  if (typeof role !== 'string') return role;
  return packages.roles.resolve(role);
}

/** Assigns a role, and adds its kit to what the character has. */
export function equipRole(
  character: Character,
  role: ResolvedRole | string,
  rng: () => number = character.world.random,
  { outfit: isDressed = true }: { readonly outfit?: boolean } = {},
): ResolvedRole {
  const { world, inv } = character;
  const kit = roleOf(world, role);
  character.setBody(kit.body ?? HUMAN_BODY.id);
  character.role = kit.id;
  character.roleDef = kit;
  character.roleOwner = kit.owner;
  character.classId = kit.class && kit.id;
  character.cls = kit.class && kit;

  const look = lookFor(kit, character.team);
  showRole(character, kit, look);
  const hasHands = character.capabilities.items;
  if (hasHands && isDressed) character.wear(rollOutfit(look.outfit, rng, character.teamColor));
  character.armorMax = (kit.armor ?? 0) + inv.armor();
  character.armor = character.armorMax;
  if (hasHands) giveKit(character, kit, rng);
  return kit;
}

/** Legacy alias of `equipRole`. */
export const equipClass = equipRole;

function giveKit(character: Character, role: ResolvedRole, rng: () => number): void {
  const { loadout = [], oneOf = [], supplies = [] } = role;
  const chosen = oneOf.length > 0 ? oneOf[Math.floor(rng() * oneOf.length)] : undefined;
  const weapons = chosen === undefined ? loadout : [chosen, ...loadout];
  const isClothing = (id: string): boolean => ITEMS[id]?.kind === 'clothing';
  // Clothing first, since it has the pockets; then supplies, before reserve ammunition fills them.
  for (const id of weapons.filter(isClothing)) character.give(id);
  for (const { id, count } of supplies) character.carry(id, count);
  for (const id of weapons.filter((id) => !isClothing(id))) {
    const item = ITEMS[id];
    if (!item) throw new Error(`Role ${role.id} gives "${id}", which isn't an item`);
    const { magazine, startReserve } = item as Partial<GunDefinition>;
    character.give(id, magazine, startReserve);
  }
  const { weapons: slots } = character.inv;
  const slotOf = (id: string) => INVENTORY.weapons.find((slot) => slots[slot]?.id === id);
  // Clothes and supplies may come before the guns.
  const first = weapons.map(slotOf).find(Boolean);
  if (!first) return;
  // Giving the later guns changed the held weapon.
  character.held = undefined;
  character.select(first);
}

/** Throws unless the NPC can change to the role now; returns the role. */
export function validateNpcAssignment(character: Character, id: string): ResolvedRole {
  const { world, isPlayer, participant } = character;
  if (isPlayer || participant) throw new Error('Cannot assign an NPC role to a possessed actor');
  const role = world.packages.roles.validateRole(id);
  const body = world.packages.bodies.get(role.body ?? HUMAN_BODY.id);
  if ((character.inVehicle || character.aboard) && !body.capabilities.vehicles) {
    throw new Error('Leave the vehicle before changing to this body');
  }
  return role;
}

/** Replaces everything that the character has with the role's kit. */
export function replaceRoleKit(character: Character, role: ResolvedRole | string): ResolvedRole {
  const { inv, world } = character;
  const kit = roleOf(world, role);
  for (const slot of INVENTORY.slots) inv.slots[slot] = undefined;
  for (const slot of INVENTORY.weapons) inv.weapons[slot] = undefined;
  character.held = undefined;
  character.throwableId = undefined;
  character.swing = undefined;
  character.reloadT = 0;
  character.cooldown = 0;
  inv.changed();
  return equipRole(character, kit);
}

/** The settings of an ability of the character's role; undefined if it lacks the ability. */
export function abilityOf({ roleDef }: Character, name: string): unknown {
  const { abilities = {} } = roleDef ?? {};
  return ownValue(abilities, name);
}

/** Whether the character has the role, or one derived from it. */
export const isRole = (character: Pick<Character, 'role' | 'roleDef'> | undefined, id: string): boolean =>
  character?.roleDef?.chain?.includes(id) ?? (character !== undefined && character.role === id);
