import { INVENTORY } from '#content/stock/inventory.ts';
import { replaceModel } from '../characters/characterModel.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { naturalItemOf } from '../characters/equipment/itemInHand.ts';
import { dropItems } from '../characters/equipment/receiveItems.ts';

/** Drops everything worn and held, including the contents of pockets. */
function dropAllItems(character: CharacterState): void {
  const { inv } = character;
  const items = [
    ...INVENTORY.slots.map((slot) => inv.slots[slot]),
    ...INVENTORY.weapons.map((slot) => inv.weapons[slot]),
  ];
  const dropped = items.filter((item) => item !== undefined);
  for (const item of dropped) inv.remove(item);
  dropItems(character, dropped);
}

export function changeBody(character: CharacterState, id: string): void {
  const { world, brain } = character;
  const body = world.packages.bodies.get(id);
  if (body === character.body) return;
  if (!body.capabilities.vehicles && (character.inVehicle || character.aboard)) {
    throw new Error('Leave the vehicle before changing to this body');
  }
  const healthFraction = character.health / character.maxHealth;
  if (!body.capabilities.items) dropAllItems(character);
  character.bodyId = id;
  character.body = body;
  character.health = body.health * healthFraction;
  character.naturalItem = naturalItemOf(body);
  character.crouch = 0;
  character.lean = 0;
  character.prone = 0;
  replaceModel(character, character.modelId, true);
  if (!brain?.navi) return;
  brain.navi.stop();
  brain.navi.navigation = world.navigationFor(character);
}
