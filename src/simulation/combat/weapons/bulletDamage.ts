import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { clamp, lerp } from '#core/math.ts';

/** A gun's ballistic fields. Legacy guns define their own damage instead of their ammunition's. */
type GunBallistics = Pick<GunDefinition, 'ammo' | 'damage' | 'falloff'>;

/** Full damage at every distance. */
const NO_FALLOFF = [0, 1, 1] as const;

/** Inverse lerp clamped to 0–1; a step function if the range is empty. */
function falloffFraction(distance: number, start: number, end: number): number {
  if (end > start) return clamp((distance - start) / (end - start), 0, 1);
  return distance > start ? 1 : 0;
}

/** The damage of one bullet or pellet at a distance in metres from the muzzle. */
export function bulletDamage(
  { ammo, damage = 0, falloff = NO_FALLOFF }: GunBallistics,
  distance = 0,
): number {
  const metres = Number.isFinite(distance) ? Math.max(0, distance) : 0;
  const round = ITEMS[ammo];
  if (round?.kind === 'ammo' && round.ballistics) {
    const { maxDamage, minDamage, fullDamageRange, minDamageRange } = round.ballistics;
    return lerp(maxDamage, minDamage, falloffFraction(metres, fullDamageRange, minDamageRange));
  }
  const [start, end, minFactor] = falloff;
  return damage * lerp(1, minFactor, falloffFraction(metres, start, end));
}
