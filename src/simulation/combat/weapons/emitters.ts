// Which muzzles a trigger pull fires, what it launches and what it costs.
import type { GunDefinition, Projectile } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { HeldItem } from '../../characters/characterState.ts';
import { weaponBlock } from './gunView.ts';

/** A muzzle in gun space. Without a position it is the gun's `muzzlePoint`. */
export interface Emitter {
  readonly position?: Vector3Tuple;
  readonly direction: Vector3Tuple;
}

export interface HeldGun extends HeldItem {
  readonly def: GunDefinition;
}

const SINGLE_MUZZLE: readonly Emitter[] = [{ direction: [0, 0, -1] }];

export const isGun = (item: HeldItem): item is HeldGun => item.def.kind === 'gun';

export const emittersOf = (def: HeldItem['def']): readonly Emitter[] =>
  weaponBlock(def)?.emitters ?? SINGLE_MUZZLE;

/** The emitters that the next trigger pull fires. */
export function firingEmitters({ def, emissionIndex = 0 }: HeldItem): readonly Emitter[] {
  const emitters = emittersOf(def);
  if (weaponBlock(def)?.pattern !== 'alternating') return emitters;
  const next = emissionIndex % emitters.length;
  return emitters.slice(next, next + 1);
}

/** The rounds that one trigger pull uses. */
export const shotAmmoCost = (item: HeldItem): number =>
  firingEmitters(item).length * (weaponBlock(item.def)?.ammoPerEmitter ?? 1);

/** Whether the loaded rounds cover a whole trigger pull. */
export const isLoaded = (item: HeldItem): boolean => (item.ammo ?? 0) >= shotAmmoCost(item);

/** The projectile that a gun launches; undefined for hitscan guns. The ammunition's overrides the gun's. */
export function projectileOf(gun: GunDefinition): Projectile | undefined {
  const round = ITEMS[gun.ammo];
  return (round?.kind === 'ammo' ? round.projectile : undefined) ?? gun.projectile;
}
