import type { Character } from '#simulation/characters/character.ts';
import { hitZone, ZONE_IDS, zoneDamage } from '#simulation/combat/hitZones.ts';
import type { Spot } from '../modeDefinition.ts';
import type { Somebody } from './actorHandles.ts';
import type { ServiceContext } from './serviceContext.ts';

/** Weapons, hits, and who sees what. */
export interface CombatServices {
  /** Who hurt somebody, the first of them first, without those who have left the world. */
  contributors(actor: Somebody): Contribution[];
  /** Whether nothing fixed stands between two places. */
  lineOfSight(from: Spot, to: Spot): boolean;
  /** How far the weapon in hand is heard: 1 is usual, less when it is silenced. */
  noise(actor: Somebody): number;
  /** The zone of the body that the place is in. */
  hitZone(actor: Somebody, place: Spot): string | undefined;
  /** The ids of all zones. */
  zones(): string[];
  /** What a hit on the zone makes of its damage. */
  zoneDamage(actor: Somebody, zone?: string): number;
  /** Where somebody was hit last. */
  lastZone(actor: Somebody): string | undefined;
  suppressed(actor: Somebody): boolean;
  /** Has somebody keep their head down for so many seconds from now, whatever was said before. */
  suppress(actor: Somebody, how: { readonly seconds: number; readonly from?: Spot }): void;
  /** Metres that the weapon in hand reaches. */
  range(actor: Somebody): number;
  /** Looks along a direction for the first fixed thing, and answers how far that way is free. */
  trace(origin: Spot, direction: Spot, range: number): { blocked: boolean; distance: number };
}

export interface Contribution {
  readonly actor: Character;
  /** Points. */
  readonly amount: number;
  /** Simulated seconds: the last hit. */
  readonly at: number;
}

/** Metres, of weapons that set no limit. */
const FAR = 200;

export function combatFamily(context: ServiceContext): CombatServices {
  const { world, active, actor, point, duration } = context;
  return Object.freeze<CombatServices>({
    contributors(who) {
      const hurt = [...(actor(who).damagedBy ?? [])] as [Character, { amount: number; t: number }][];
      return hurt
        .filter(([attacker]) => world.hasCharacter(attacker) && !attacker.removed)
        .map(([attacker, { amount, t }]) => ({ actor: attacker, amount, at: t }));
    },
    lineOfSight(from, to) {
      active();
      return world.lineOfSight(point(from), point(to));
    },
    noise: (who) => numberOf(actor(who), 'noise', 1),
    hitZone: (who, place) => hitZone(actor(who), point(place)),
    zones() {
      active();
      return [...ZONE_IDS];
    },
    zoneDamage: (who, zone) => zoneDamage(actor(who), zone ?? undefined),
    lastZone: (who) => actor(who).lastZone,
    suppressed: (who) => (actor(who).suppressedUntil ?? 0) > world.time,
    suppress(who, how) {
      const person = actor(who);
      const seconds = duration(how?.seconds);
      const from = how.from && point(how.from);
      person.suppressedUntil = world.time + seconds;
      if (from) person.threatPoint = from;
    },
    range: (who) => numberOf(actor(who), 'range', FAR),
    trace(origin, direction, range) {
      active();
      const from = point(origin);
      const way = point(direction);
      const reach = duration(range);
      if (way.length() === 0) throw new Error('Invalid ray direction');
      const hit = world.rayStatic(from, way.normalize(), reach);
      return { blocked: hit !== undefined, distance: hit?.t ?? reach };
    },
  });
}

/** A number of the weapon in hand, which not all weapons have. */
function numberOf({ item }: Character, field: 'noise' | 'range', usual: number): number {
  const value = (item.def as { readonly noise?: unknown; readonly range?: unknown })[field];
  return typeof value === 'number' ? value : usual;
}
