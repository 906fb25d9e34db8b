// Selection of the held item by quick key.
import { INVENTORY, type QuickKey } from '#content/stock/inventory.ts';
import { showHeld } from '../characterModel.ts';
import type { CharacterState } from '../characterState.ts';
import { isThrowable, itemOnKey, ROCKS } from './itemInHand.ts';

/** Cooldown after switching items. */
const SWITCH_SECONDS = 0.3;

const holdsItem = (character: CharacterState, key: QuickKey): boolean =>
  key === 'rocks' || itemOnKey(character, key) !== ROCKS;

/** Equips the item on a key. Returns false if there is none or it is already held. */
export function selectKey(character: CharacterState, key: QuickKey): boolean {
  if (!character.capabilities.items || character.held === key || !holdsItem(character, key)) return false;
  character.held = key;
  character.reloadT = 0;
  character.swing = undefined;
  character.cooldown = Math.max(character.cooldown, SWITCH_SECONDS);
  showHeld(character);
  return true;
}

/** Makes the throwable key hold the pocketed throwable with this id, and selects it. */
export function selectThrowable(character: CharacterState, id: string): boolean {
  if (!character.inv.has(id)) return false;
  if (character.held === 'throwable' && character.item.id !== id) character.held = undefined;
  character.throwableId = id;
  return selectKey(character, 'throwable');
}

/** Like `selectKey`, by 1-based key number. Pressed again, the throwable key changes to the next kind. */
export function selectNumber(character: CharacterState, number: number): boolean {
  const key = INVENTORY.keys[number - 1];
  if (key === 'throwable' && character.held === key) return selectNextThrowable(character);
  return key !== undefined && selectKey(character, key);
}

function selectNextThrowable(character: CharacterState): boolean {
  const throwables = character.inv.pocketed().filter(isThrowable);
  const ids = [...new Set(throwables.map(({ id }) => id))];
  const next = ids[(ids.indexOf(character.item.id) + 1) % ids.length];
  return next !== undefined && selectThrowable(character, next);
}

/** Selects the next non-empty key, or the previous one for −1. */
export function selectAdjacent(character: CharacterState, direction: 1 | -1): boolean {
  const keys = INVENTORY.keys.filter((key) => holdsItem(character, key));
  const at = character.held ? keys.indexOf(character.held) : -1;
  const key = keys[(at + direction + keys.length) % keys.length];
  return key !== undefined && selectKey(character, key);
}
