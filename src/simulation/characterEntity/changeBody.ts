import { HUMAN_BODY } from '#content/definitions/bodyDefinition.ts';
import { INVENTORY } from '#content/stock/inventory.ts';
import { replaceModel } from '../characters/characterModel.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { naturalItemOf } from '../characters/equipment/itemInHand.ts';

/** Drops everything worn and held, including the contents of pockets. */
function dropAllItems(person: CharacterState): void {
  const { inv, world, remote } = person;
  const items = [
    ...INVENTORY.slots.map((slot) => inv.slots[slot]),
    ...INVENTORY.weapons.map((slot) => inv.weapons[slot]),
  ];
  const dropped = items.filter((item) => item !== undefined);
  for (const item of dropped) inv.remove(item);
  if (dropped.length > 0 && !remote) world.pickups?.drop(person, dropped);
}

export function changeBody(person: CharacterState, id: string): void {
  const { world, brain } = person;
  const body = world.packages?.bodies.get(id) ?? HUMAN_BODY;
  if (body === person.body) return;
  if (!body.capabilities.vehicles && (person.inVehicle || person.aboard)) {
    throw new Error('Leave the vehicle before changing to this body');
  }
  const healthFraction = person.health / person.maxHealth;
  if (!body.capabilities.items) dropAllItems(person);
  person.bodyId = id;
  person.body = body;
  person.health = body.health * healthFraction;
  person.naturalItem = naturalItemOf(body);
  person.crouch = 0;
  person.lean = 0;
  person.prone = 0;
  replaceModel(person, person.modelId, true);
  if (!brain?.navi) return;
  brain.navi.stop();
  const { nav, paths } = world.navigationFor(person);
  brain.navi.navGrid = nav;
  brain.navi.pathService = paths;
}
