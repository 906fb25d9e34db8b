import type { Character } from '#simulation/characterEntity/character.ts';
import { hitZone, ZONE_IDS, zoneDamage } from '#simulation/combat/hitZones.ts';
import {
  fireWeapon,
  previewWeapon,
  type ShotPreview,
  type WeaponAim,
} from '#simulation/combat/weapons/weaponQueries.ts';
import { weaponNoise } from '#simulation/inventory/weaponStats.ts';
import { visibleEnemy } from '#simulation/npc/perception/visibleEnemy.ts';
import type { NpcProfile } from '#simulation/roles/profile.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { Spot } from '../spot.ts';
import type { ActorRef } from './actorHandles.ts';

/** Weapons, hits and line of sight. */
export interface CombatServices {
  /** Predicts the held gun's next shot, one path per muzzle. Throws without a gun. */
  previewWeapon(actor: ActorRef, aim?: WeaponAim): ShotPreview[];
  /** Pulls the trigger once. Returns whether the gun fired; throws without a gun. */
  fireWeapon(actor: ActorRef, aim?: WeaponAim): boolean;
  /** The characters that damaged this one, earliest first, excluding removed ones. */
  contributors(actor: ActorRef): Contribution[];
  /** Whether neither smoke nor static geometry lies between two positions. */
  lineOfSight(from: Spot, to: Spot): boolean;
  /** Scans like an NPC for the nearest enemy that the character sees, which advances its spotting of them. */
  visibleEnemy(actor: ActorRef, profile: NpcProfile): Character | undefined;
  /** Noise multiplier of the held weapon: 1 by default, less when silenced. */
  noise(actor: ActorRef): number;
  /** The hit zone that contains the position. */
  hitZone(actor: ActorRef, place: Spot): string | undefined;
  /** The ids of all hit zones. */
  zones(): string[];
  /** The zone's damage multiplier. */
  zoneDamage(actor: ActorRef, zone?: string): number;
  /** The zone of the last hit taken. */
  lastZone(actor: ActorRef): string | undefined;
  suppressed(actor: ActorRef): boolean;
  /** Suppresses the character for `seconds` from now, replacing any earlier suppression. */
  suppress(actor: ActorRef, how: { readonly seconds: number; readonly from?: Spot }): void;
  /** The held weapon's range in metres. */
  range(actor: ActorRef): number;
  /**
   * Looks for something fixed, other than the terrain, within `range` metres. Returns `{ blocked, distance }`: whether
   * there is something, and the metres up to it, or else the range.
   */
  trace(origin: Spot, direction: Spot, range: number): { blocked: boolean; distance: number };
}

interface Contribution {
  readonly actor: Character;
  /** Damage dealt, in hit points. */
  readonly amount: number;
  /** Simulation time of the last hit, in seconds. */
  readonly at: number;
}

/** Range in metres of weapons that define none. */
const DEFAULT_RANGE = 200;

export function createCombatServices(context: ServiceContext): CombatServices {
  const { world, active, actor, point, duration } = context;
  return Object.freeze<CombatServices>({
    previewWeapon: (who, aim) => previewWeapon(actor(who), aim ?? {}),
    fireWeapon: (who, aim) => fireWeapon(actor(who), aim ?? {}),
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
    visibleEnemy: (who, profile) => visibleEnemy(actor(who), world, profile),
    noise: (who) => weaponNoise(actor(who)),
    hitZone: (who, place) => hitZone(actor(who), point(place)),
    zones() {
      active();
      return [...ZONE_IDS];
    },
    zoneDamage: (who, zone) => zoneDamage(actor(who), zone ?? undefined),
    lastZone: (who) => actor(who).lastZone,
    suppressed: (who) => (actor(who).suppressedUntil ?? 0) > world.time,
    suppress(who, how) {
      const character = actor(who);
      const seconds = duration(how?.seconds);
      const from = how.from && point(how.from);
      character.suppressedUntil = world.time + seconds;
      if (from) character.threatPoint = from;
    },
    range: (who) => rangeOf(actor(who)),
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

/** The held weapon's range in metres. */
const rangeOf = ({ item: { def } }: Character): number =>
  'range' in def && typeof def.range === 'number' ? def.range : DEFAULT_RANGE;
