import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import type { V } from '#core/vector.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { MAX_DAMAGE } from '../../endlessDamage.ts';
import type { BulletHit } from '../combatWorld.ts';
import { takeDamage } from '../takeDamage.ts';
import { bulletDamage } from './bulletDamage.ts';

/** Ragdoll impulse strengths. */
const PUSH = { bullet: 9, pellet: 4 };
const PELLET_PROP_DAMAGE_FACTOR = 0.5;
/** The fraction of bullet damage dealt to a hull when the gun has no `hullDamage`. */
const DEFAULT_HULL_DAMAGE_FACTOR = 1 / 8;

/** Applies the damage of one bullet or pellet to what it hit. */
export function strike(shooter: CharacterState, gun: GunDefinition, hit: BulletHit, direction: V): void {
  const { ammo, hullDamage, pellets = 1 } = gun;
  const { point, character, vehicle, boat, prop } = hit;
  const isPellet = pellets > 1;
  const damage = Math.min(bulletDamage(gun, hit.distance), MAX_DAMAGE);
  if (character) {
    const push = isPellet ? PUSH.pellet : PUSH.bullet;
    takeDamage(character, damage, point, shooter, direction, push, { kind: 'bullet', ammo });
  } else if (vehicle) {
    vehicle.damage(damage, 'bullet', shooter);
  } else if (boat) {
    boat.damage(hullDamage ?? damage * DEFAULT_HULL_DAMAGE_FACTOR, point);
  } else {
    const context = { source: 'bullet', instigator: shooter };
    prop?.hit(point, direction, damage * (isPellet ? PELLET_PROP_DAMAGE_FACTOR : 1), context);
  }
}
