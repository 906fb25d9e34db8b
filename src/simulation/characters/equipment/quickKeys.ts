// Selection of the held item by quick key.
import { INVENTORY, type QuickKey } from '#content/stock/inventory.ts';
import { showHeld } from '../characterModel.ts';
import type { CharacterState } from '../characterState.ts';
import { itemOnKey, ROCKS } from './itemInHand.ts';

/** Cooldown after switching items. */
const SWITCH_SECONDS = 0.3;

const holdsItem = (person: CharacterState, key: QuickKey): boolean =>
  key === 'rocks' || itemOnKey(person, key) !== ROCKS;

/** Equips the item on a key. Returns false if there is none or it is already held. */
export function selectKey(person: CharacterState, key: QuickKey): boolean {
  if (!person.capabilities.items || person.held === key || !holdsItem(person, key)) return false;
  person.held = key;
  person.reloadT = 0;
  person.swing = undefined;
  person.cooldown = Math.max(person.cooldown, SWITCH_SECONDS);
  showHeld(person);
  return true;
}

/** Makes the throwable key hold the pocketed throwable with this id, and selects it. */
export function selectThrowable(character: CharacterState, id: string): boolean {
  if (!character.inv.has(id)) return false;
  if (character.held === 'throwable' && character.item.id !== id) character.held = undefined;
  character.throwableId = id;
  return selectKey(character, 'throwable');
}

/** Like `selectKey`, by 1-based key number. */
export function selectNumber(person: CharacterState, number: number): boolean {
  const key = INVENTORY.keys[number - 1];
  return key !== undefined && selectKey(person, key);
}

/** Selects the next non-empty key, or the previous one for −1. */
export function selectAdjacent(person: CharacterState, direction: 1 | -1): boolean {
  const keys = INVENTORY.keys.filter((key) => holdsItem(person, key));
  const at = person.held ? keys.indexOf(person.held) : -1;
  const key = keys[(at + direction + keys.length) % keys.length];
  return key !== undefined && selectKey(person, key);
}
