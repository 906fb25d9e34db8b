// The number keys: each holds an item of its own, and one of them is in hand.
import { INVENTORY, type QuickKey } from '#content/stock/inventory.ts';
import { showHeld } from './drawnBody.ts';
import { itemOnKey, ROCKS } from './itemInHand.ts';
import type { Person } from './person.ts';

/** Seconds before another item can be used. */
const CHANGE_TIME = 0.3;

const holdsItem = (person: Person, key: QuickKey): boolean =>
  key === 'rocks' || itemOnKey(person, key) !== ROCKS;

/** Takes the item on a key in hand. False where there is none, or it is in hand already. */
export function selectKey(person: Person, key: QuickKey): boolean {
  if (!person.capabilities.items || person.held === key || !holdsItem(person, key)) return false;
  person.held = key;
  person.reloadT = 0;
  person.swing = undefined;
  person.cooldown = Math.max(person.cooldown, CHANGE_TIME);
  showHeld(person);
  return true;
}

/** The same by the number on the key, from 1 on. */
export function selectNumber(person: Person, number: number): boolean {
  const key = INVENTORY.keys[number - 1];
  return key !== undefined && selectKey(person, key);
}

/** The next key that holds something, or with −1 the one before. */
export function selectBeside(person: Person, direction: 1 | -1): boolean {
  const keys = INVENTORY.keys.filter((key) => holdsItem(person, key));
  const at = person.held ? keys.indexOf(person.held) : -1;
  const key = keys[(at + direction + keys.length) % keys.length];
  return key !== undefined && selectKey(person, key);
}
