// Hit zones: lookup by point, damage multipliers and protection coverage.
import { CHARACTER_MODELS } from '#content/characters/characterModels.ts';
import { HIT_ZONES, type ZoneBands, type ZoneLayout } from '#content/stock/hitZones.ts';
import type { Protection } from '#content/stock/items/itemDefinition.ts';
import { isFiniteNumber } from '#core/checks.ts';
import { clamp } from '#core/math.ts';
import { fieldsOf, ownValue } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { callMode } from '../callMode.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { DamageRecord } from '../characters/damageInfo.ts';
import { isAboveBack, offsetInBody, shareOfHeight, turn } from '../characters/pose/hitBox.ts';
import { stanceValue } from '../characters/pose/stances.ts';

export const ZONE_IDS: readonly string[] = Object.freeze(Object.keys(HIT_ZONES.zones));

/** Clamps to 0–1; anything but a finite number gives 0. */
export const clampFraction = (value: unknown): number => (isFiniteNumber(value) ? clamp(value, 0, 1) : 0);

export function zoneLayout({ body }: Pick<CharacterState, 'body'>): ZoneLayout | undefined {
  const { hitZones } = body;
  return typeof hitZones === 'string' ? ownValue(HIT_ZONES.layouts, hitZones) : hitZones;
}

/** Whether this damage kind hits a zone instead of the whole body. */
export const zonedKind = (kind: string): boolean => HIT_ZONES.kinds.includes(kind);

/** How high the stock characters' head bone is, as a fraction of the body's height. */
const HEAD_BONE_HEIGHT = 0.81;

/**
 * The factor, 1 or more, by which a character's zones are lower than the layout's: a model with a large head has its face
 * where others have their neck or chest.
 */
function zoneLowering({ body, modelId }: CharacterState): number {
  const headHeight = CHARACTER_MODELS[modelId]?.headHeight;
  if (typeof body.hitZones !== 'string' || !isFiniteNumber(headHeight) || headHeight <= 0) return 1;
  return Math.max(1, (HEAD_BONE_HEIGHT * body.height) / headHeight);
}

const place = new V();
const heading = new V();

/** A shot's horizontal direction in the body's own axes. One without any counts as frontal. */
function headingInBody(character: CharacterState, dir: V | undefined): V {
  if (dir) turn(character.worldYaw(), dir.x, dir.z, heading).normalize();
  return dir && heading.lengthSq() > 0 ? heading : heading.set(0, 0, 1);
}

/**
 * The zone containing a point of the hitbox; undefined if the character can't be hit. With a shot's direction, the arms
 * are the edges of the body as the shooter sees it: from the side, every shot would otherwise enter through one.
 */
export function hitZone(character: CharacterState, point: V | undefined, dir?: V): string | undefined {
  const layout = zoneLayout(character);
  const { hitBase, hitTop, radius } = character;
  if (!layout || !point || !(hitTop > hitBase.y && hitTop < Infinity)) return undefined;
  if (!Number.isFinite(point.x + point.y + point.z)) return undefined;
  const { x, y, z } = offsetInBody(character, point, place);
  const ahead = headingInBody(character, dir);
  if (layout.prone && character.prone > 0.5) {
    if (isAboveBack(character, y)) return layout.prone.bands.at(-1)?.zone;
    const along = z / stanceValue(character, 'length') + 0.5;
    const share = along * zoneLowering(character);
    const half = stanceValue(character, 'width') / 2;
    // A shot across the body goes on from the arm to the trunk.
    return zoneAt(layout.prone, share, Math.abs(x) - half * Math.abs(ahead.x), half);
  }
  const share = shareOfHeight(character, character, point.y) * zoneLowering(character);
  return zoneAt(layout, share, Math.abs(x * ahead.z - z * ahead.x), radius);
}

function zoneAt({ bands, arms }: ZoneBands, share: number, side: number, half: number): string | undefined {
  if (arms && share >= arms.from && share < arms.to && side > arms.side * half) return 'arms';
  return (bands.find(({ to }) => share < to) ?? bands.at(-1))?.zone;
}

/** A zone's damage multiplier: from the mode's hook, else the mode's class, else the default. */
export function zoneDamage(
  character: CharacterState,
  zone: string | undefined,
  hit: Partial<DamageRecord> = {},
): number {
  if (zone === undefined) return 1;
  const { world } = character;
  const candidates = [
    callMode(world, 'modifyHitZone', character, zone, hit),
    ownValue(world.modeClass?.hitZoneDamage, zone),
    ownValue(HIT_ZONES.zones, zone)?.damage,
  ];
  return Math.max(0, candidates.find(isFiniteNumber) ?? 1);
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
  return clampFraction(ownValue(fieldsOf(covered), zone));
}
