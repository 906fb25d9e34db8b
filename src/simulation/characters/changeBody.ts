import { HUMAN_BODY } from '#content/definitions/bodyDefinition.ts';
import { INVENTORY } from '#content/stock/inventory.ts';
import { replaceModel } from './drawnBody.ts';
import { naturalItemOf } from './itemInHand.ts';
import type { Person } from './person.ts';

/** Drops all that is worn and held, and with it what is in the pockets. */
function emptyHands(person: Person): void {
  const { inv, world, remote } = person;
  const items = [
    ...INVENTORY.slots.map((slot) => inv.slots[slot]),
    ...INVENTORY.weapons.map((slot) => inv.weapons[slot]),
  ];
  const dropped = items.filter((item) => item !== undefined);
  for (const item of dropped) inv.remove(item);
  if (dropped.length > 0 && !remote) world.pickups?.drop(person, dropped);
}

export function changeBody(person: Person, id: string): void {
  const { world, brain } = person;
  const body = world.packages?.bodies.get(id) ?? HUMAN_BODY;
  if (body === person.body) return;
  if (!body.capabilities.vehicles && (person.inVehicle || person.aboard)) {
    throw new Error('Leave the vehicle before changing to this body');
  }
  const fitness = person.health / person.maxHealth;
  if (!body.capabilities.items) emptyHands(person);
  person.bodyId = id;
  person.body = body;
  person.health = body.health * fitness;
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
