import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { clamp, lerp } from '#core/math.ts';

/** What a gun says of its bullets. Older ones carry their damage themselves. */
type Barrel = Pick<GunDefinition, 'ammo' | 'damage' | 'falloff'>;

/** Full damage at every distance. */
const NO_FALLOFF = [0, 1, 1] as const;

/** How far a distance is on the way from `start` to `end`, 0 to 1. Without a way between them it is a step. */
function shareOfWay(distance: number, start: number, end: number): number {
  if (end > start) return clamp((distance - start) / (end - start), 0, 1);
  return distance > start ? 1 : 0;
}

/** Points that one bullet or pellet does, so many metres from the muzzle. */
export function bulletDamage({ ammo, damage = 0, falloff = NO_FALLOFF }: Barrel, distance = 0): number {
  const way = Number.isFinite(distance) ? Math.max(0, distance) : 0;
  const round = ITEMS[ammo];
  if (round?.kind === 'ammo' && round.ballistics) {
    const { maxDamage, minDamage, fullDamageRange, minDamageRange } = round.ballistics;
    return lerp(maxDamage, minDamage, shareOfWay(way, fullDamageRange, minDamageRange));
  }
  const [start, end, least] = falloff;
  return damage * lerp(1, least, shareOfWay(way, start, end));
}
