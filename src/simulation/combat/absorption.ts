// Damage absorption by worn protection, which loses durability with each hit.
import type { Protection } from '#content/stock/items/itemDefinition.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { Absorbed, DamageInfo } from '../characters/damageInfo.ts';
import { protectionLayers } from '../inventory/protection.ts';
import type { Actor } from '../world.ts';
import { clampFraction, zoneCoverage } from './hitZones.ts';

interface ProtectionResult {
  /** Damage points that got through. */
  readonly amount: number;
  readonly absorbed: number;
  readonly layers: readonly Absorbed[];
}

/** A direction with a smaller squared horizontal length counts as vertical. */
const MIN_HORIZONTAL_LENGTH_SQ = 1e-8;

const look = new V();

/** The side of the body that a hit strikes; undefined for vertical or directionless hits. */
export function hitFacing(character: Actor, direction: V | undefined): 'front' | 'back' | undefined {
  if (!direction) return undefined;
  const { x, z } = character.lookDir(look);
  const isLevel =
    x * x + z * z >= MIN_HORIZONTAL_LENGTH_SQ &&
    direction.x ** 2 + direction.z ** 2 >= MIN_HORIZONTAL_LENGTH_SQ;
  if (!isLevel) return undefined;
  return x * direction.x + z * direction.z <= 0 ? 'front' : 'back';
}

/** The fraction of damage that a protection absorbs where it covers the body. */
export function absorbFraction({ resist = {}, ammo }: Protection, kind: string, ammoId?: string): number {
  if (kind === 'bullet' && ammo && ammoId !== undefined && Object.hasOwn(ammo, ammoId)) {
    return clampFraction(ammo[ammoId]);
  }
  return Object.hasOwn(resist, kind) ? clampFraction(resist[kind]) : 0;
}

/** Passes damage through all worn protection, outermost layer first. */
export function applyProtection(
  character: CharacterState,
  amount: number,
  { kind = 'other', ammo, dir, zone }: Pick<DamageInfo, 'kind' | 'ammo' | 'dir' | 'zone'> = {},
): ProtectionResult {
  // A directionless hit counts as frontal, so back plates never absorb it.
  const side = hitFacing(character, dir) ?? 'front';
  const layers: Absorbed[] = [];
  let left = amount;
  for (const { item, prot, facing, zones } of protectionLayers(character.inv)) {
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
