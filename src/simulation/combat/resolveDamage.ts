import type { Person } from '../characters/person.ts';
import { applyProtection } from './absorption.ts';
import type { DamageInfo, DamageRecord } from './damageInfo.ts';
import { hitZone, zoneDamage, zonedKind } from './hitZones.ts';

/** Of what flat armour soaks up, the share that is felt all the same. */
const FELT = 1 / 3;

/**
 * What is left of a hit for the health: after the zone, what is worn, flat armour and the mode. `info` learns which
 * zone it was.
 */
export function resolveDamage(person: Person, amount: number, info: DamageInfo): number {
  const { guard, mode } = person.world;
  const { kind = 'other', ammo, dir } = info;
  const zone = zoneOf(person, kind, info);
  const record: DamageRecord = {
    ...{ ...info, kind, ammo, zone },
    ...{ raw: amount, zoneMultiplier: 1, absorbed: 0, layers: [] },
  };
  const zoneMultiplier = zoneDamage(person, zone, record);
  const zoned = amount * zoneMultiplier;
  const worn = applyProtection(person, zoned, { kind, ammo, dir, zone });
  const left = soak(person, worn.amount);
  Object.assign(record, { zone, zoneMultiplier, absorbed: zoned - left, layers: worn.layers });
  const answer = guard.run(
    'The mode hook modifyDamage',
    () => mode?.modifyDamage?.(person, left, record),
    undefined,
  );
  info.zone = zone;
  info.zoneMultiplier = zoneMultiplier;
  return typeof answer === 'number' && Number.isFinite(answer) ? Math.max(0, answer) : left;
}

/** Packages also say `null` for no zone. */
function zoneOf(person: Person, kind: string, info: DamageInfo): string | undefined {
  if ('zone' in info) return info.zone ?? undefined;
  return zonedKind(kind) ? hitZone(person, info.point) : undefined;
}

/** Flat armour takes all that it can, and lets a part of it be felt. */
function soak(person: Person, amount: number): number {
  if (!(person.armor > 0 && amount > 0)) return amount;
  const soaked = Math.min(person.armor, amount);
  person.armor -= soaked;
  return amount - soaked + soaked * FELT;
}
