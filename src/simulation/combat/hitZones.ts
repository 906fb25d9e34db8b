// Where on a body a hit lands, what that does to its damage, and what covers the place.
import { HIT_ZONES, type HitZone, type ZoneBands, type ZoneLayout } from '#content/stock/hitZones.ts';
import type { Protection } from '#content/stock/items/itemDefinition.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { fromMiddle } from '../characters/hitBox.ts';
import type { Person } from '../characters/person.ts';
import { stanceValue } from '../characters/stances.ts';
import type { DamageRecord } from './damageInfo.ts';

export const ZONE_IDS: readonly string[] = Object.freeze(Object.keys(HIT_ZONES.zones));

/** Zones, layouts and kinds have names from outside: only own members count. */
const own = <Value>(table: object | undefined, name: string): Value | undefined =>
  table && Object.hasOwn(table, name) ? (table as Record<string, Value>)[name] : undefined;

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

/** A share from 0 to 1; what is no number is none. */
export const shareOf = (value: unknown): number => (isNumber(value) ? clamp(value, 0, 1) : 0);

export function zoneLayout({ body }: Pick<Person, 'body'>): ZoneLayout | undefined {
  const { hitZones } = body;
  return typeof hitZones === 'string' ? own(HIT_ZONES.layouts, hitZones) : hitZones;
}

/** Whether damage of this kind lands on a zone; all other damage meets the whole body. */
export const zonedKind = (kind: string): boolean => HIT_ZONES.kinds.includes(kind);

const place = new V();

/** The zone that a point of the hit box is in. Nobody who can't be hit has one. */
export function hitZone(person: Person, point: V | undefined): string | undefined {
  const layout = zoneLayout(person);
  const height = person.hitTop - person.hitBase.y;
  if (!layout || !point || !(height > 0 && height < Infinity)) return undefined;
  if (!Number.isFinite(point.x + point.y + point.z)) return undefined;
  const { x, z } = fromMiddle(person, point, place);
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

/** What a hit on the zone makes of its damage: the mode's hook has the last word, before it the mode's class. */
export function zoneDamage(
  person: Person,
  zone: string | undefined,
  hit: Partial<DamageRecord> = {},
): number {
  if (zone === undefined) return 1;
  const { guard, mode, modeClass } = person.world;
  const answers = [
    guard.run('The mode hook modifyHitZone', () => mode?.modifyHitZone?.(person, zone, hit), undefined),
    own(modeClass?.hitZoneDamage, zone),
    own<HitZone>(HIT_ZONES.zones, zone)?.damage,
  ];
  return Math.max(0, answers.find(isNumber) ?? 1);
}

/** How much of the zone is covered, 0 to 1. The zones of the slot count in place of the protection's own. */
export function zoneCoverage(
  { coverage = 1, zones }: Protection,
  zone: string | undefined,
  slotZones?: Protection['zones'],
): number {
  const covered = slotZones ?? zones;
  if (zone === undefined || !covered) return shareOf(coverage);
  if (Array.isArray(covered)) return covered.includes(zone) ? 1 : 0;
  return shareOf(own(covered, zone));
}
