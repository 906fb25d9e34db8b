import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import type { V } from '#core/vector.ts';
import type { Person } from '../characters/person.ts';
import type { BodyRecord } from '../physics/physicsState.ts';
import { bulletDamage } from './bulletDamage.ts';
import { takeDamage } from './takeDamage.ts';

/** What a bullet met, and how far from the muzzle. */
export interface Struck {
  readonly point: V;
  /** Metres. */
  readonly distance: number;
  readonly character?: Person | undefined;
  readonly vehicle?: { damage(amount: number, kind: string, attacker?: Person): unknown } | undefined;
  readonly boat?: { damage(amount: number, at: V): unknown } | undefined;
  /** A loose thing, a world object or somebody dead. */
  readonly prop?: Pick<BodyRecord, 'hit'> | undefined;
}

/** How hard a bullet and a pellet throw who falls. */
const PUSH = { bullet: 9, pellet: 4 };
/** What a pellet does to things, of what it does to people. */
const PELLET_ON_THINGS = 0.5;
/** A hull that guns say nothing about takes this share of a bullet. */
const HULL = 1 / 8;

/** Lets one bullet or pellet of a gun do its harm where it ended. */
export function strike(shooter: Person, gun: GunDefinition, hit: Struck, direction: V): void {
  const { ammo, hullDamage, pellets = 1 } = gun;
  const { point, character, vehicle, boat, prop } = hit;
  const isPellet = pellets > 1;
  const damage = bulletDamage(gun, hit.distance);
  if (character) {
    const push = isPellet ? PUSH.pellet : PUSH.bullet;
    takeDamage(character, damage, point, shooter, direction, push, { kind: 'bullet', ammo });
  } else if (vehicle) {
    vehicle.damage(damage, 'bullet', shooter);
  } else if (boat) {
    boat.damage(hullDamage ?? damage * HULL, point);
  } else {
    const context = { source: 'bullet', instigator: shooter };
    prop?.hit(point, direction, damage * (isPellet ? PELLET_ON_THINGS : 1), context);
  }
}
