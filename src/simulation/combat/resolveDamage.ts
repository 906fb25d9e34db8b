import { isFiniteNumber } from '#core/checks.ts';
import { callMode } from '../callMode.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { DamageInfo, DamageRecord } from '../characters/damageInfo.ts';
import { applyProtection } from './absorption.ts';
import { hitZone, zoneDamage, zonedKind } from './hitZones.ts';

/** The fraction of the damage absorbed by flat armour that still reaches health. */
const ARMOR_BLEED_THROUGH = 1 / 3;

/**
 * Returns the damage to health after the zone multiplier, worn protection, flat armour and the mode's hook. Writes the
 * resolved zone to `info`.
 */
export function resolveDamage(character: CharacterState, amount: number, info: DamageInfo): number {
  const { kind = 'other', ammo, dir } = info;
  const zone = zoneOf(character, kind, info);
  const record: DamageRecord = {
    ...info,
    kind,
    ammo,
    zone,
    raw: amount,
    zoneMultiplier: 1,
    absorbed: 0,
    layers: [],
  };
  const zoneMultiplier = zoneDamage(character, zone, record);
  const zoned = amount * zoneMultiplier;
  const worn = applyProtection(character, zoned, { kind, ammo, dir, zone });
  const left = applyFlatArmor(character, worn.amount);
  Object.assign(record, { zone, zoneMultiplier, absorbed: zoned - left, layers: worn.layers });
  const result = callMode(character.world, 'modifyDamage', character, left, record);
  info.zone = zone;
  info.zoneMultiplier = zoneMultiplier;
  return isFiniteNumber(result) ? Math.max(0, result) : left;
}

/** Packages may pass `null` for no zone. */
function zoneOf(character: CharacterState, kind: string, info: DamageInfo): string | undefined {
  if ('zone' in info) return info.zone ?? undefined;
  return zonedKind(kind) ? hitZone(character, info.point, info.dir) : undefined;
}

/** Flat armour absorbs as much as it can, and lets a fraction of that through. */
function applyFlatArmor(character: CharacterState, amount: number): number {
  if (!(character.armor > 0 && amount > 0)) return amount;
  const soaked = Math.min(character.armor, amount);
  character.armor -= soaked;
  return amount - soaked + soaked * ARMOR_BLEED_THROUGH;
}
