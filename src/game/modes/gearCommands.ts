// Participant commands that insert and remove armour plates and weapon attachments.
import { ownValue } from '#core/plainData.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { NO_ROOM } from '#simulation/interaction/lootOffers.ts';
import { insertProblem } from '#simulation/inventory/insertSlots.ts';
import type { ItemInstance } from '#simulation/inventory/item.ts';
import type { Participant } from '../world/participant.ts';

interface GearRules {
  allowItem(actor: Character, itemId: string, context: object): unknown;
}

function livingCharacter({ character }: Participant): Character {
  if (!character?.alive) throw new Error('You need to be alive to change your gear');
  return character;
}

const carriedItem = ({ inv }: Character, uid: number): ItemInstance | undefined =>
  inv.all().find((item) => item.uid === uid);

/** The item inserted in a slot. The slot name is untrusted input. */
const insertedItem = ({ inserts }: ItemInstance, slot: string): ItemInstance | undefined =>
  ownValue(inserts, slot);

export function insertGear(
  mode: GearRules,
  participant: Participant,
  hostUid: number,
  slot: string,
  itemUid: number,
): true {
  const actor = livingCharacter(participant);
  const host = carriedItem(actor, hostUid);
  const item = carriedItem(actor, itemUid);
  if (!host || !item) throw new Error("That isn't in your inventory");
  const { name } = item.def;
  if (mode.allowItem(actor, item.id, { action: 'insert', host: host.id }) !== true) {
    throw new Error(`${name} isn't allowed in this mode`);
  }
  if (insertedItem(host, slot)) throw new Error('That slot is taken; take the old one out first');
  const problem = insertProblem(host, slot, item);
  if (problem) throw new Error(problem);
  if (!actor.inv.insert(host, slot, item)) throw new Error(`${name} doesn't go there`);
  return true;
}

export function removeGear(participant: Participant, hostUid: number, slot: string): true {
  const actor = livingCharacter(participant);
  const host = carriedItem(actor, hostUid);
  if (!host || !insertedItem(host, slot)) throw new Error('Nothing there to take out');
  if (!actor.inv.extract(host, slot)) throw new Error(NO_ROOM);
  return true;
}
