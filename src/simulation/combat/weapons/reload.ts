import { INVENTORY, type WeaponSlot } from '#content/stock/inventory.ts';
import type { CharacterState, HeldItem } from '../../characters/characterState.ts';
import { type HeldGun, isGun, shotAmmoCost } from './emitters.ts';

/** The spare rounds in the pockets for an item; 0 for items without ammunition. */
export const reserveFor = ({ inv }: CharacterState, item: HeldItem): number =>
  isGun(item) ? inv.count(item.def.ammo) : 0;

/** The first weapon slot whose gun has the rounds for a shot, loaded or spare. */
export const usableGun = (character: CharacterState): WeaponSlot | undefined =>
  INVENTORY.weapons.find((slot) => {
    const item = character.inv.weapons[slot];
    return item && isGun(item) && (item.ammo ?? 0) + reserveFor(character, item) >= shotAmmoCost(item);
  });

/** The rounds that the magazine has room for and the pockets can supply. An endless one that is full has no room. */
const loadableRounds = (character: CharacterState, gun: HeldGun): number =>
  Math.min(gun.def.magazine - (gun.ammo ?? 0) || 0, reserveFor(character, gun));

/** Starts reloading the held gun. Returns false if it is already reloading or there is nothing to load. */
export function startReload(character: CharacterState): boolean {
  const { item } = character;
  if (!isGun(item) || character.reloading || loadableRounds(character, item) <= 0) return false;
  // Without a time, the next step ends it.
  character.reloadT = Math.max(item.def.reloadTime, Number.MIN_VALUE);
  character.reloadedItem = item;
  return true;
}

/** Moves rounds from the pockets into the held gun. A gun that loads round by round goes on with the next. */
export function finishReload(character: CharacterState): void {
  character.reloadT = 0;
  const { item } = character;
  if (!character.alive || !isGun(item)) return;
  const { ammo, reloadPerRound } = item.def;
  const rounds = Math.min(loadableRounds(character, item), reloadPerRound ? 1 : Infinity);
  if (rounds <= 0) return;
  // Loaded first: taking notifies the inventory's listeners, which must see every round.
  item.ammo = (item.ammo ?? 0) + rounds;
  character.inv.take(ammo, rounds);
  if (reloadPerRound) startReload(character);
}

/** A gun may leave the hand without `select`: dropped, stowed or swapped in the inventory, or taken by the mode. */
export function updateReload(character: CharacterState, dt: number): void {
  const { reloading, reloadedItem, item } = character;
  if (!reloading) return;
  if (reloadedItem && reloadedItem !== item) {
    character.reloadT = 0;
    return;
  }
  character.reloadT -= dt;
  if (character.reloadT <= 0) finishReload(character);
}
