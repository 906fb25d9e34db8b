/*
 * Reads and changes the health of characters, vehicles and boats, and the armour and
 * invulnerability of characters. Methods that accept either sort go through `target`, which checks
 * the round and then resolves the value as a craft or as a character; the others resolve their
 * argument directly. Methods that write fields themselves check the points or flag first, so a
 * rejected value changes nothing. Restoring, damaging or resizing a dead or removed target does
 * nothing and returns 0 or false.
 */
import { isWithin } from '#core/checks.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { heal, healthPoints, setHealth } from '#simulation/characters/health.ts';
import { armorStatus } from '#simulation/inventory/protection.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import { isCraft as isVehicle } from '../isCraft.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { ActorRef } from './actorHandles.ts';
import type { ArmorStatus } from './gear.ts';
import { amountOf } from './itemChecks.ts';

/** Anything that can take damage. */
type Target = ActorRef | Vehicle | Boat;

interface ActorVitals {
  readonly health: number;
  readonly maxHealth: number;
  readonly stamina: number;
  readonly armor: ArmorStatus;
}

interface VehicleVitals {
  /**
   * Character results have no `kind`, so its presence tells the two results of `get` apart.
   */
  readonly kind: 'vehicle';
  readonly alive: boolean;
  readonly health: number;
  readonly maxHealth: number;
}

type DamageKind = 'bullet' | 'explosion' | 'melee' | 'other';

/** Health of characters and vehicles. Nothing here revives the dead or restores a wreck. */
export interface VitalServices {
  get(target: Target): ActorVitals | VehicleVitals;
  /** Restores full health and clears a character's grudges. Returns the health gained. */
  restore(target: Target): number;
  /** Returns the health gained. */
  heal(target: Target, points: number): number;
  /** Returns false for a dead character. Setting 0 kills. */
  setHealth(actor: ActorRef, points: number): boolean;
  /** Turns invulnerability on or off. */
  protect(actor: ActorRef, isProtected: boolean): void;
  /** Sets armour points on top of worn gear: as a minimum, or exactly. */
  armor(actor: ActorRef, points: number, options?: { readonly atLeast?: boolean }): void;
  /** Applies damage without a hit zone. Returns the health lost. */
  damage(
    target: Target,
    points: number,
    options?: { readonly kind?: DamageKind; readonly attacker?: ActorRef | null },
  ): number;
  /** Sets a vehicle's maximum health, preserving its absolute health or its health fraction. */
  setMaxHealth(
    vehicle: Vehicle | Boat,
    points: number,
    options?: { readonly preserveFraction?: boolean },
  ): boolean;
}

/**
 * Typed as unknown so that `includes` accepts whatever a caller passes, while `satisfies` still
 * rejects a misspelt kind when compiling.
 */
const KINDS: readonly unknown[] = ['bullet', 'explosion', 'melee', 'other'] satisfies DamageKind[];
const MAX_HEALTH = 1_000_000_000;

export function createVitalServices(context: ServiceContext): VitalServices {
  const { world, active, actor, vehicle, handles } = context;
  const isBoat = (value: unknown): value is Boat => world.boats.includes(value as Boat);
  const isCraft = (value: unknown): value is Vehicle | Boat => isVehicle(world, value);
  // Craft are recognised by being in the world's own lists; anything else is treated as an actor
  // reference, so `actor` has the last word on unknown values.
  const target = (value: unknown): Character | Vehicle | Boat => {
    active();
    return isCraft(value) ? vehicle(value) : actor(value);
  };
  const isUsable = ({ alive, removed }: Character | Vehicle | Boat): boolean => alive && !removed;

  return Object.freeze<VitalServices>({
    get(value) {
      const who = target(value);
      const { health, maxHealth, alive } = who;
      if (isCraft(who)) return { health, maxHealth, alive, kind: 'vehicle' };
      return { health, maxHealth, stamina: who.stamina, armor: armorStatus(who) };
    },
    restore(value) {
      const who = target(value);
      if (!isUsable(who)) return 0;
      // Only characters hold grudges and a last attacker, so craft skip straight to healing.
      if (!isCraft(who)) {
        who.grudges.clear();
        who.lastAttacker = undefined;
      }
      // The full maximum covers any shortfall: at 40 of 100, asking for 100 is more than the
      // missing 60.
      return heal(who, who.maxHealth);
    },
    heal: (value, points) => heal(target(value), points),
    setHealth: (who, points) => setHealth(actor(who), amountOf(points)),
    protect(who, isProtected) {
      const character = actor(who);
      // A plain truthiness test would turn protection on for the string "false", so only real
      // booleans pass.
      if (typeof isProtected !== 'boolean') throw new Error('Protection needs a Yes/No value');
      character.scriptDamageProtected = isProtected;
    },
    armor(who, points, { atLeast = true } = {}) {
      const character = actor(who);
      const armor = amountOf(points);
      // With 30 armour, asking for 20 keeps 30 by default and sets 20 when `atLeast` is false;
      // asking for 50 gives 50 either way. The maximum follows the same rule.
      character.armor = atLeast ? Math.max(character.armor, armor) : armor;
      character.armorMax = atLeast ? Math.max(character.armorMax, armor) : armor;
    },
    damage(value, points, { kind = 'other', attacker } = {}) {
      const who = target(value);
      const hurt = healthPoints(points);
      if (!KINDS.includes(kind))
        throw new Error('Unknown damage kind', { cause: `use one of ${KINDS.join(', ')}` });
      // Both null and undefined mean no attacker. The attacker is resolved before the usable
      // check, so a bad one is not hidden by a dead target.
      const by = attacker == null ? undefined : actor(handles.resolve(attacker));
      if (!isUsable(who)) return 0;
      const before = who.health;
      // Boats must be tested first, because `isCraft` accepts them too. Their damage takes points
      // only, so the kind and attacker are dropped for them.
      if (isBoat(who)) who.damage(hurt);
      else if (isCraft(who)) who.damage(hurt, kind, by);
      else who.damage(hurt, undefined, by, undefined, undefined, { kind, zone: undefined });
      // Measured from the health itself, not from the points asked: a hit of 50 that takes health
      // from 30 to 0 returns 30. A rise in health counts as 0.
      return Math.max(0, before - who.health);
    },
    setMaxHealth(value, points, { preserveFraction = false } = {}) {
      const craft = vehicle(value);
      // `Number.MIN_VALUE` is the smallest positive number, so zero and negative values fail and
      // the division below never meets a maximum of zero set here.
      if (!isWithin(points, Number.MIN_VALUE, MAX_HEALTH)) {
        throw new Error(`Maximum health must be greater than zero and at most ${MAX_HEALTH}`);
      }
      if (typeof preserveFraction !== 'boolean') throw new Error('preserveFraction must be a boolean');
      if (!isUsable(craft)) return false;
      // The share must be taken before the maximum changes. At 50 of 200 it is 0.25, so a new
      // maximum of 100 gives 25 health with `preserveFraction`, and otherwise keeps the 50.
      const share = craft.health / craft.maxHealth;
      craft.maxHealth = points;
      craft.health = preserveFraction ? share * points : Math.min(craft.health, points);
      return true;
    },
  });
}
