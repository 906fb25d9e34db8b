// One trigger pull of the held gun.
import { CHARACTER, PITCH_LIMIT } from '#content/stock/character.ts';
import type { GunDefinition, Projectile } from '#content/stock/items/itemDefinition.ts';
import { lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { stanceValue } from '../../characters/pose/stances.ts';
import type { Attacker, BulletHit } from '../combatWorld.ts';
import { firingEmitters, isGun, isLoaded, projectileOf, shotAmmoCost } from './emitters.ts';
import type { HeldDefinition } from './gunView.ts';
import { strike } from './strike.ts';
import { aimedPoint, traceWeapon, type WeaponTrace } from './traceWeapon.ts';

/** The aim blend above which the sights steady the gun. */
const AIMED = 0.8;
const AIMED_RECOIL_FACTOR = 0.6;
/** The range of the sideways kick, as a fraction of the upward one. */
const YAW_RECOIL_FACTOR = 0.6;
const LAUNCH_SMOKE = { size: 1.8, gravity: -0.6, life: 1.2 };
const WITHOUT_IMPACT = { impact: false };
/** Metres ahead in which cover is looked for. */
const COVER_PROBE = 3;

interface Shot extends WeaponTrace {
  /** Where it is seen to leave the gun, also over cover. */
  readonly barrel: V;
}

/** A gun's spread in radians for the character's aim, stance and role. */
export function weaponSpread(character: CharacterState, def: HeldDefinition = character.item.def): number {
  if (def.kind !== 'gun') return 0;
  const { aimT, moving, roleDef, crouch, prone } = character;
  return (
    def.spread *
    (aimT > AIMED ? (def.aimSpread ?? 1) : 1) *
    (moving ? 1 : (roleDef?.stillSpread ?? 1)) *
    lerp(1, CHARACTER.crouchSpread, crouch * (1 - prone)) *
    lerp(1, stanceValue(character, 'spread'), prone)
  );
}

/** Fires along the unit vector `aim`, converging on `target` or else on what the eye sees. Returns whether it fired. */
export function fireGun(shooter: Attacker, aim: V, target?: V): boolean {
  const { item, world } = shooter;
  if (!isGun(item) || !isLoaded(item)) return false;
  const gun = item.def;
  const spread = weaponSpread(shooter, gun) || 0;
  const projectile = projectileOf(gun);
  const point = target ?? aimedPoint(shooter, aim);
  const shots = firingEmitters(item).map((emitter) => {
    const straight = traceWeapon(shooter, aim, point, emitter, WITHOUT_IMPACT);
    return { ...overCover(shooter, point, straight), barrel: straight.muzzle };
  });
  if (projectile && shots.some(({ blocked }) => blocked)) return false;

  // Spent before any damage, so that a damage hook can't fire or move the same rounds again.
  item.ammo = (item.ammo ?? 0) - shotAmmoCost(item);
  item.emissionIndex = (item.emissionIndex ?? 0) + 1;
  // Shots fall on steps. What one is late is taken off the next interval, so that the rate doesn't depend on the steps.
  // Half of the interval stays, so that no step fires twice.
  shooter.cooldown = gun.fireInterval - Math.min(shooter.shotDelay, gun.fireInterval / 2);
  shooter.fireAnim = 1;
  for (const shot of shots) {
    if (projectile) launchProjectile(shooter, projectile, shot, spread);
    else firePellets(shooter, gun, shot, spread);
  }
  if (gun.recoil) applyRecoil(shooter, gun.recoil);
  world.onShot(shooter, gun);
  return true;
}

/** What a shot can damage; undefined for the ground and walls. */
const thingOf = ({ character, vehicle, boat, prop }: BulletHit): object | undefined =>
  character ?? vehicle ?? boat ?? prop;

/** Starts a shot on the line of sight if its shooter looks past cover that it would hit from the muzzle. */
export function overCover(shooter: Attacker, point: V, trace: WeaponTrace): WeaponTrace {
  const { item, world } = shooter;
  const probe = (from: V): BulletHit =>
    world.hitscan(from, point.clone().sub(from).normalize(), COVER_PROBE, shooter);
  const eye = shooter.eyeWorld(new V());
  const length = trace.muzzle.distanceTo(eye);
  // Beside or beyond a target at arm's length, the muzzle would miss it.
  const isPast = !trace.blocked && length > point.distanceTo(eye);
  const met = isPast ? undefined : (trace.blocked && trace.hit) || probe(trace.muzzle);
  if (met && met.distance >= COVER_PROBE) return trace;
  const seen = probe(eye);
  // What a bullet is aimed at is no cover, however near. A rocket needs the room.
  const target = isGun(item) && projectileOf(item.def) ? undefined : thingOf(seen);
  if (seen.distance < COVER_PROBE && (!target || (met && target === thingOf(met)))) return trace;
  const sight = point.clone().sub(eye).normalize();
  const muzzle = eye.clone().addScaledVector(sight, Math.min(length, seen.distance / 2));
  // Keeps the angle between the barrels of an authored gun.
  const straight = point.clone().sub(trace.muzzle).normalize();
  const turn = new Quaternion().setFromUnitVectors(straight.dot(sight) > 0 ? straight : sight, sight);
  const direction = trace.direction.clone().applyQuaternion(turn);
  return { muzzle, direction, blocked: false, hit: undefined };
}

/** Returns a unit direction that is offset by up to `spread` on each axis. */
function jitter({ world }: Attacker, direction: V, spread: number): V {
  const jittered = direction.clone();
  jittered.x += (2 * world.random() - 1) * spread;
  jittered.y += (2 * world.random() - 1) * spread;
  jittered.z += (2 * world.random() - 1) * spread;
  return jittered.normalize();
}

function launchProjectile(shooter: Attacker, def: Projectile, trace: WeaponTrace, spread: number): void {
  const { world, vehicle } = shooter;
  const vel = jitter(shooter, trace.direction, spread).multiplyScalar(def.speed);
  world.ordnance.fire({ pos: trace.muzzle, vel, def, owner: shooter, vehicle, look: def.look ?? 'rocket' });
  world.effects.burst(trace.muzzle, 'smoke', 6, 1.2, 1.2, LAUNCH_SMOKE);
}

function firePellets(shooter: Attacker, gun: GunDefinition, shot: Shot, spread: number): void {
  const { world } = shooter;
  const { barrel, muzzle, hit: blocker } = shot;
  for (let pellet = 0; pellet < (gun.pellets ?? 1); pellet++) {
    const direction = jitter(shooter, shot.direction, spread);
    const hit = blocker ?? world.hitscan(muzzle, direction, gun.range, shooter);
    strike(shooter, gun, hit, direction);
    world.effects.shot(barrel, hit.point, hit.effect, pellet > 0);
  }
}

/** Kicks the shooter's view. */
export function applyRecoil(shooter: Attacker, recoil: number): void {
  const kick = recoil * lerp(1, stanceValue(shooter, 'recoil'), shooter.prone);
  const rise = kick * (shooter.aimT > AIMED ? AIMED_RECOIL_FACTOR : 1);
  shooter.pitch = Math.min(PITCH_LIMIT, shooter.pitch + rise);
  shooter.yaw += (shooter.world.random() - 0.5) * kick * YAW_RECOIL_FACTOR;
}
