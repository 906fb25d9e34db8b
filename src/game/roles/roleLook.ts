// Applies a role's look. A character keeps its custom model if the mode allows that.
import { CHARACTER_DEFAULTS, defaultCharacterModel } from '#content/stock/characterDefaults.ts';
import { INVENTORY } from '#content/stock/inventory.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { RoleTraits } from '#simulation/characters/characterState.ts';
import { rollOutfit } from '#simulation/inventory/dressing.ts';
import { isEquipmentSlot } from '#simulation/inventory/places.ts';
import type { RoleLook } from '#simulation/roles/role.ts';

/** The role's look for a faction. */
export const lookFor = ({ look, looks }: RoleTraits, faction: string): RoleLook => ({
  ...look,
  ...looks?.[faction],
});

/** Picks one of the role's models by the variation number. */
export function modelFor({ chain = [] }: RoleTraits, { model = [] }: RoleLook, variation = 0): string {
  const models = typeof model === 'string' ? [model] : model;
  return (
    models[Math.abs(variation) % models.length] ??
    defaultCharacterModel(
      chain.findLast((id) => CHARACTER_DEFAULTS.has(id)),
      variation,
    )
  );
}

export function showRole(character: Character, role: RoleTraits, look: RoleLook): void {
  const { customModel, isPlayer, world } = character;
  if (customModel && !(isPlayer && world.mode?.settings?.customModels === false)) return;
  character.customModel = false;
  character.setCharacterModel(modelFor(role, look, character.variation));
}

/**
 * Re-dresses a character that changed faction, keeping its pocket contents. If the look has no clothes, it keeps those that
 * its loadout gave it.
 */
export function applyRoleLook(character: Character): void {
  const { roleDef, inv, capabilities, teamColor } = character;
  if (!roleDef) return;
  const look = lookFor(roleDef, character.team);
  showRole(character, roleDef, look);
  if (!capabilities.items || !look.outfit?.length) return;
  const clothes = rollOutfit(look.outfit, character.world.random, teamColor);
  const belongings = inv.pocketed();
  for (const slot of INVENTORY.slots) inv.slots[slot] = undefined;
  for (const item of clothes) if (isEquipmentSlot(item.def.equip)) inv.slots[item.def.equip] = item;
  // Prefer the pockets, so that stowed items aren't auto-equipped into slots that the new outfit leaves free.
  const left = belongings.filter((item) => !inv.add(item, { equip: false }) && !inv.add(item));
  character.dropItems(left);
  inv.changed();
}
