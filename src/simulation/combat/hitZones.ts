// Hit zones: lookup by point, damage multipliers and protection coverage.
import { HIT_ZONES, type HitZone, type ZoneBands, type ZoneLayout } from '#content/stock/hitZones.ts';
import type { Protection } from '#content/stock/items/itemDefinition.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { DamageRecord } from '../characters/damageInfo.ts';
import { offsetFromAxis } from '../characters/pose/hitBox.ts';
import { stanceValue } from '../characters/pose/stances.ts';

export const ZONE_IDS: readonly string[] = Object.freeze(Object.keys(HIT_ZONES.zones));

/** Zone, layout and kind names are untrusted, so only own properties count. */
const own = <Value>(table: object | undefined, name: string): Value | undefined =>
  table && Object.hasOwn(table, name) ? (table as Record<string, Value>)[name] : undefined;

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

/** Clamps to 0–1; anything but a finite number gives 0. */
export const clampFraction = (value: unknown): number => (isNumber(value) ? clamp(value, 0, 1) : 0);

export function zoneLayout({ body }: Pick<CharacterState, 'body'>): ZoneLayout | undefined {
  const { hitZones } = body;
  return typeof hitZones === 'string' ? own(HIT_ZONES.layouts, hitZones) : hitZones;
}

/** Whether this damage kind hits a zone instead of the whole body. */
export const zonedKind = (kind: string): boolean => HIT_ZONES.kinds.includes(kind);

const place = new V();

/** The zone containing a point of the hitbox; undefined if the character can't be hit. */
export function hitZone(person: CharacterState, point: V | undefined): string | undefined {
  const layout = zoneLayout(person);
  const height = person.hitTop - person.hitBase.y;
  if (!layout || !point || !(height > 0 && height < Infinity)) return undefined;
  if (!Number.isFinite(point.x + point.y + point.z)) return undefined;
  const { x, z } = offsetFromAxis(person, point, place);
  const side = Math.abs(x);
  if (layout.prone && person.prone > 0.5) {
    const along = z / stanceValue(person, 'length') + 0.5;
    return zoneAt(layout.prone, along, side, stanceValue(person, 'width') / 2);
  }
  return zoneAt(layout, (point.y - person.hitBase.y) / height, side, person.radius);
}

function zoneAt({ bands, arms }: ZoneBands, share: number, side: number, half: number): string | undefined {
  if (arms && share >= arms.from && share < arms.to && side > arms.side * half) return 'arms';
  return (bands.find(({ to }) => share < to) ?? bands.at(-1))?.zone;
}

/** A zone's damage multiplier: from the mode's hook, else the mode's class, else the default. */
export function zoneDamage(
  person: CharacterState,
  zone: string | undefined,
  hit: Partial<DamageRecord> = {},
): number {
  if (zone === undefined) return 1;
  const { guard, mode, modeClass } = person.world;
  const candidates = [
    guard.run('The mode hook modifyHitZone', () => mode?.modifyHitZone?.(person, zone, hit), undefined),
    own(modeClass?.hitZoneDamage, zone),
    own<HitZone>(HIT_ZONES.zones, zone)?.damage,
  ];
  return Math.max(0, candidates.find(isNumber) ?? 1);
}

/** A zone's coverage, 0 to 1. The slot's zones override the protection's own. */
export function zoneCoverage(
  { coverage = 1, zones }: Protection,
  zone: string | undefined,
  slotZones?: Protection['zones'],
): number {
  const covered = slotZones ?? zones;
  if (zone === undefined || !covered) return clampFraction(coverage);
  if (Array.isArray(covered)) return covered.includes(zone) ? 1 : 0;
  return clampFraction(own(covered, zone));
}
