import { PHYSICS } from '#content/stock/physics.ts';
import type { Events } from '#core/events.ts';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { ObjectSystem } from '#simulation/objects/objectSystem.ts';
import type { ObjectExplosion } from '#simulation/objects/objectWorld.ts';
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

/** Loose things are thrown about farther than an explosion harms. */
const THROWS = 1.6;
/** Points of damage that push as hard as the tables say. */
const FULL_PUSH = 100;
/** Metres below the eyes, where a body is hit, and above the ground, where the blast begins. */
const CHEST = 0.5;
const BURST = 0.4;
/** At the edge of an explosion a quarter of it is left, and so much gets past a wall. */
const LOST_AT_EDGE = 0.75;
const BEHIND_WALL = 0.25;
/** Metres: who is this near has no wall before them, and a wall this near to somebody is behind them. */
const CLOSE = 0.5;
const TOUCH = 0.3;
/** Bodies fly up as well as away, and so much the harder. */
const LIFT = 0.6;
const strengthOf = (damage: number): number => 8 + damage / 20;

/** Shows and tells an explosion, throws loose things about, and harms everything and everybody around it. */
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

/** Whoever sits in a vehicle is behind its plates. */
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
