// What worn protection keeps off. Every hit that it takes wears it down.
import type { Protection } from '#content/stock/items/itemDefinition.ts';
import { V } from '#core/vector.ts';
import type { Person } from '../characters/person.ts';
import { protectionLayers } from '../inventory/protection.ts';
import type { Actor } from '../world.ts';
import type { Absorbed, DamageInfo } from './damageInfo.ts';
import { shareOf, zoneCoverage } from './hitZones.ts';

export interface Protected {
  /** Points that came through. */
  readonly amount: number;
  readonly absorbed: number;
  readonly layers: readonly Absorbed[];
}

/** Squared: a direction with less of it along the ground comes from above or below. */
const UPRIGHT = 1e-8;

const look = new V();

/** The side of the body that a hit meets, if it comes from any. */
export function hitFacing(character: Actor, direction: V | undefined): 'front' | 'back' | undefined {
  if (!direction) return undefined;
  const { x, z } = character.lookDir(look);
  const isLevel = x * x + z * z >= UPRIGHT && direction.x ** 2 + direction.z ** 2 >= UPRIGHT;
  if (!isLevel) return undefined;
  return x * direction.x + z * direction.z <= 0 ? 'front' : 'back';
}

/** The share that a protection absorbs of damage where it covers the body. */
export function absorbFraction({ resist = {}, ammo }: Protection, kind: string, ammoId?: string): number {
  if (kind === 'bullet' && ammo && ammoId !== undefined && Object.hasOwn(ammo, ammoId)) {
    return shareOf(ammo[ammoId]);
  }
  return Object.hasOwn(resist, kind) ? shareOf(resist[kind]) : 0;
}

/** Lets everything that somebody wears take its share of a hit, from the outside in. */
export function applyProtection(
  person: Person,
  amount: number,
  { kind = 'other', ammo, dir, zone }: Pick<DamageInfo, 'kind' | 'ammo' | 'dir' | 'zone'> = {},
): Protected {
  // A hit from nowhere meets what covers the front, and never a back plate.
  const side = hitFacing(person, dir) ?? 'front';
  const layers: Absorbed[] = [];
  let left = amount;
  for (const { item, prot, facing, zones } of protectionLayers(person.inv)) {
    const { durability = 0 } = item;
    const share = absorbFraction(prot, kind, ammo) * zoneCoverage(prot, zone, zones);
    if (!(left > 0 && durability > 0 && share > 0) || (facing && facing !== side)) continue;
    const { wear = 1 } = prot;
    const absorbed = wear > 0 ? Math.min(left * share, durability / wear) : left * share;
    if (wear > 0) item.durability = Math.max(0, durability - absorbed * wear);
    left -= absorbed;
    layers.push({ item, absorbed });
  }
  return { amount: left, absorbed: amount - left, layers };
}
