import { CHARACTER } from '#content/stock/character.ts';
import { PHYSICS } from '#content/stock/physics.ts';
import type { Events } from '#core/events.ts';
import { V } from '#core/vector.ts';
import { callMode } from '../../callMode.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import type { CharacterWorld } from '../../characters/characterWorld.ts';
import { emitGuarded } from '../../emitGuarded.ts';
import { MAX_DAMAGE, pushingDamage } from '../../endlessDamage.ts';
import type { ObjectSystem } from '../../objects/objectSystem.ts';
import type { ObjectExplosion } from '../../objects/state/objectWorld.ts';
import type { Physics } from '../../physics/physics.ts';
import type { Actor, HasMode, HasRays } from '../../world.ts';
import type { TargetVehicle } from '../projectiles/flightWorld.ts';
import { takeDamage } from '../takeDamage.ts';

export interface Explosion extends Partial<ObjectExplosion> {
  readonly damage: number;
  readonly radius: number;
  /** The vehicle that exploded or was hit directly, excluded from the blast. */
  readonly skipVehicle?: object | undefined;
}

export interface ExplosionEvents {
  explosion: {
    readonly pos: V;
    readonly radius: number;
    /** Also null on a client if too far away. */
    readonly owner: Actor | null;
  };
}

export interface ExplosionHooks {
  onExplosion(pos: V, radius: number, owner: Actor | null): void;
}

interface ExplosiveWorld extends HasMode<ExplosionHooks>, HasRays, Pick<CharacterWorld, 'groundHeight'> {
  readonly events: Events<ExplosionEvents>;
  readonly characters: readonly CharacterState[];
  readonly vehicles: readonly TargetVehicle[];
  readonly effects: { explosion(at: V, radius: number): void };
  readonly objects: Pick<ObjectSystem, 'blast'>;
  readonly physics?: Pick<Physics, 'blast'> | undefined;
}

/** The physics blast radius, as a multiple of the damage radius. */
const PUSH_RADIUS_FACTOR = 1.6;
/** The damage at which the push equals `PHYSICS.blastPush`. */
const FULL_PUSH = 100;
/** In metres: the chest's offset below the eyes of a character on its feet, and the blast origin's above the ground. */
const CHEST = 0.5;
const BURST = 0.4;
/** Fraction of the damage lost at the edge of the radius, and fraction that passes through cover. */
const LOST_AT_EDGE = 0.75;
const BEHIND_WALL = 0.25;
/** Fraction of the damage to vehicles lost at the edge of the radius. */
const VEHICLE_LOST_AT_EDGE = 0.6;
/** In metres: targets this close have no cover, and a wall this close to the target doesn't count as cover. */
const CLOSE = 0.5;
const TOUCH = 0.3;
/** Upward component of the knockback direction. */
const LIFT = 0.6;
const UP = new V(0, 1, 0);
const strengthOf = (damage: number): number => 8 + pushingDamage(damage) / 20;
const isCharacter = (actor: Actor | null): actor is CharacterState => actor !== null && 'team' in actor;

/** Plays and emits an explosion, pushes props, and damages the objects, characters and vehicles in range. */
export function explode(world: ExplosiveWorld, at: V, given: Explosion): void {
  const { effects, objects, physics } = world;
  const explosion = { ...given, damage: Math.min(given.damage, MAX_DAMAGE) };
  const { damage, radius, owner = null, skipObject = null } = explosion;
  const { push = (PHYSICS.blastPush * pushingDamage(damage)) / FULL_PUSH } = explosion;
  // The blast may move whatever `at` belongs to.
  const pos = at.clone();
  effects.explosion(pos, radius);
  emitGuarded(world, 'explosion', { pos: pos.clone(), radius, owner });
  callMode(world, 'onExplosion', pos.clone(), radius, owner);
  physics?.blast(pos, radius * PUSH_RADIUS_FACTOR, push);
  objects.blast(pos, { damage, radius, push, instigator: owner, skipObject });
  // The owner may have left the world since, and still counts for credit and friendly fire.
  const attacker = isCharacter(owner) ? owner : undefined;
  const burst = burstAt(world, pos);
  for (const character of world.characters) {
    damageCharacter(world, character, pos, burst, explosion, attacker);
  }
  for (const vehicle of world.vehicles) damageVehicle(vehicle, pos, explosion);
}

/** The distance counts to the vehicle's edge, and walls give no cover. */
function damageVehicle(
  vehicle: TargetVehicle,
  pos: V,
  { damage, radius, owner, skipVehicle, weapon }: Explosion,
): void {
  if (!vehicle.alive || vehicle === skipVehicle) return;
  const distance = Math.max(0, vehicle.pos.distanceTo(pos) - vehicle.def.radius);
  if (distance > radius) return;
  const share = 1 - (VEHICLE_LOST_AT_EDGE * distance) / radius;
  vehicle.damage(damage * share, 'explosion', owner ?? undefined, weapon);
}

/** Where the blast reaches people from: a little above the ground, but below a ceiling. */
function burstAt(world: ExplosiveWorld, pos: V): V {
  const above = pos.clone().addScaledVector(UP, BURST);
  const ceiling = world.rayStatic(pos, UP, BURST)?.t;
  // At 0, it is inside of something, such as a fixed object that explodes.
  if (!ceiling) return above;
  // So close to the floor, it is no ceiling but a bench, which is no cover. A thicker one reaches around the point above.
  const isOnFloor = pos.y - world.groundHeight(pos.x, pos.z, pos.y - CHARACTER.stepUp) < BURST;
  if (isOnFloor && world.rayStatic(above, UP, BURST)?.t !== 0) return above;
  return pos.clone().addScaledVector(UP, ceiling / 2);
}

/** Whether a wall stands between. A fixed object that explodes is no cover from its own blast. */
function isCovered(world: HasRays, burst: V, away: V, range: number, source: object | undefined): boolean {
  const first = world.rayStatic(burst, away, range);
  if (!first || !source || first.object !== source) return first !== undefined;
  const target = burst.clone().addScaledVector(away, range);
  return world.rayStatic(target, away.clone().negate(), range)?.object !== source;
}

/** Vehicle occupants are shielded. */
function damageCharacter(
  world: HasRays,
  character: CharacterState,
  pos: V,
  burst: V,
  { damage, radius, weapon, skipObject }: Explosion,
  attacker: CharacterState | undefined,
): void {
  if (!character.alive || character.inVehicle) return;
  const chest = character.eyeWorld(new V());
  // Lying down, the eyes are closer to the ground than that, and the floor would count as cover.
  chest.y -= Math.min(CHEST, character.eyeHeight / 2);
  const distance = chest.distanceTo(pos);
  if (distance > radius) return;
  const away = chest.clone().sub(burst);
  const length = away.length();
  if (length > CLOSE) away.divideScalar(length);
  const isSheltered = length > CLOSE && isCovered(world, burst, away, length - TOUCH, skipObject?.handle);
  const share = (1 - (LOST_AT_EDGE * distance) / radius) * (isSheltered ? BEHIND_WALL : 1);
  const thrown = away.setY(LIFT).normalize();
  const hit = { kind: 'explosion', weapon };
  takeDamage(character, damage * share, chest, attacker, thrown, strengthOf(damage), hit);
}
