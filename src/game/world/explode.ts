import { PHYSICS } from '#content/stock/physics.ts';
import type { Events } from '#core/events.ts';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ObjectSystem } from '#simulation/objects/objectSystem.ts';
import type { ObjectExplosion } from '#simulation/objects/state/objectWorld.ts';
import type { Physics } from '#simulation/physics/physics.ts';
import type { Actor, HasMode, HasRays } from '#simulation/world.ts';

export type Explosion = Partial<ObjectExplosion> & Pick<ObjectExplosion, 'damage' | 'radius'>;

export interface ExplosionEvents {
  explosion: { readonly pos: V; readonly radius: number; readonly owner: Actor | null };
}

export interface ExplosionHooks {
  onExplosion(pos: V, radius: number, owner: Actor | null): void;
}

export interface ExplosiveWorld extends HasMode<ExplosionHooks>, HasRays {
  readonly events: Events<ExplosionEvents>;
  readonly characters: readonly Character[];
  readonly effects: { explosion(at: V, radius: number): void };
  readonly objects: Pick<ObjectSystem, 'blast'>;
  readonly physics?: Pick<Physics, 'blast'> | undefined;
}

/** The physics blast radius, as a multiple of the damage radius. */
const THROWS = 1.6;
/** The damage at which the push equals `PHYSICS.blastPush`. */
const FULL_PUSH = 100;
/** In metres: the chest's offset below the eyes, and the blast origin's offset above the ground. */
const CHEST = 0.5;
const BURST = 0.4;
/** Fraction of the damage lost at the edge of the radius, and fraction that passes through cover. */
const LOST_AT_EDGE = 0.75;
const BEHIND_WALL = 0.25;
/** In metres: targets this close have no cover, and a wall this close to the target doesn't count as cover. */
const CLOSE = 0.5;
const TOUCH = 0.3;
/** Upward component of the knockback direction. */
const LIFT = 0.6;
const strengthOf = (damage: number): number => 8 + damage / 20;

/** Plays and emits an explosion, pushes props, and damages the objects and characters in range. */
export function explode(world: ExplosiveWorld, pos: V, explosion: Explosion): void {
  const { effects, events, guard, mode, objects, physics } = world;
  const { damage, radius, owner = null, skipObject = null } = explosion;
  const { push = (PHYSICS.blastPush * damage) / FULL_PUSH } = explosion;
  effects.explosion(pos, radius);
  const told = { pos: pos.clone(), radius, owner };
  guard.run('A listener of "explosion"', () => events.emit('explosion', told), undefined);
  guard.run('The mode hook onExplosion', () => mode?.onExplosion?.(pos.clone(), radius, owner), undefined);
  physics?.blast(pos, radius * THROWS, push);
  objects.blast(pos, { damage, radius, push, instigator: owner, skipObject });
  const attacker = world.characters.find((person) => person === owner);
  for (const person of world.characters) harm(world, person, pos, explosion, attacker);
}

/** Vehicle occupants are shielded. */
function harm(
  world: HasRays,
  person: Character,
  pos: V,
  { damage, radius }: Explosion,
  attacker: Character | undefined,
): void {
  if (!person.alive || person.inVehicle) return;
  const chest = person.eyeWorld(new V());
  chest.y -= CHEST;
  const distance = chest.distanceTo(pos);
  if (distance > radius) return;
  const burst = pos.clone();
  burst.y += BURST;
  const away = chest.clone().sub(burst);
  const length = away.length();
  if (length > CLOSE) away.divideScalar(length);
  const isSheltered = length > CLOSE && world.rayStatic(burst, away, length - TOUCH) !== undefined;
  const share = (1 - (LOST_AT_EDGE * distance) / radius) * (isSheltered ? BEHIND_WALL : 1);
  const thrown = away.setY(LIFT).normalize();
  const hit = { kind: 'explosion' };
  person.damage(damage * share, chest, attacker, thrown, strengthOf(damage), hit);
}
