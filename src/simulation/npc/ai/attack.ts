// Bursts, with a reaction delay and a human aim error.
import { INVENTORY, type QuickKey } from '#content/stock/inventory.ts';
import { AI } from '#content/stock/npcCombat.ts';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { HeldItem } from '../../characters/characterState.ts';
import { projectileOf } from '../../combat/weapons/emitters.ts';
import { gunPose, newGunPose } from '../../combat/weapons/gunPose.ts';
import { feetOf } from '../../inventory/feet.ts';
import { setMotion } from '../actions/npcInput.ts';
import type { AiState } from './aiState.ts';
import { between } from './npcWorld.ts';
import { face } from './walking.ts';
import { bestWeapon, isUsable, maxRange, readyWeapon } from './weapons.ts';

/** All in metres. A burst ends when the target is this far beyond the weapon's reach. */
const BREAK_OFF_MARGIN = 10;
const EYES_TO_CHEST = 0.4;
const MUZZLE_CLEARANCE = 4;
const GUN_ERROR = { base: 0.3, perMetre: 0.022 };
/** A rocket is chosen from `minRange` against a vehicle or a crowd, and not fired within the two safety distances. */
const ROCKET = { minRange: 18, crowdRadius: 8, safeRange: 16, safeRadius: 9 };
/** Leads a moving target as if bullets flew at this speed, in m/s. */
const BULLET_SPEED_GUESS = 300;
const DEFAULT_PROJECTILE_GRAVITY = 9.8;

const eye = new V();
const feet = new V();
const aim = new V();
const chest = new V();
const targetEye = new V();
const velocity = new V();
const direction = new V();
const pose = newGunPose();
const motion = new V();

export function beginAttack(ai: AiState): void {
  const { def } = ai.c.item;
  const own = 'aiBurst' in def ? def.aiBurst : undefined;
  const [min, max] = own ?? (def.kind !== 'gun' ? AI.burst : def.auto ? AI.autoBurst : AI.gunBurst);
  ai.setMode('attack');
  ai.burstLeft = Math.floor(between(ai.world, min, max + 1));
  ai.nextShot = AI.reactionTime * between(ai.world, 0.6, 1.2);
}

/** One step of a burst. Returns true when it is over. */
export function attack(ai: AiState, dt: number, target: Character, point: V, distance: number): boolean {
  const { c, world } = ai;
  face(c, point);
  ai.nextShot -= dt;
  const reach = maxRange(c);
  if (ai.nextShot <= 0 && distance < reach) {
    const { def } = c.item;
    if (ai.useItemOn(target, point)) ai.burstLeft--;
    if (def.kind !== 'gun') ai.nextShot = between(world, ...AI.throwInterval);
    else ai.nextShot = def.fireInterval + (def.auto ? 0 : between(world, 0.1, 0.45));
  }
  return ai.burstLeft <= 0 || distance > reach + BREAK_OFF_MARGIN;
}

/** Uses the held item on a target's eye point, with lead, drop and scatter. Returns whether it was used. */
export function useItemOn(ai: AiState, target: Character, point: V): boolean {
  const { c, world } = ai;
  const { def } = c.item;
  const isGun = def.kind === 'gun';
  const projectile = isGun ? projectileOf(def) : undefined;
  const distance = c.eyeWorld(eye).distanceTo(point);
  const flight = projectile ? distance / projectile.speed : isGun ? 0 : distance / AI.rockSpeedGuess + 0.2;
  aim.copy(point).addScaledVector(target.velocity(velocity), flight || distance / BULLET_SPEED_GUESS);
  if (projectile) aim.y += 0.5 * (projectile.gravity ?? DEFAULT_PROJECTILE_GRAVITY) * flight ** 2;
  chest.copy(aim).y -= EYES_TO_CHEST;
  const error = isGun
    ? GUN_ERROR.base + GUN_ERROR.perMetre * distance
    : AI.aimError + AI.aimErrorPerMeter * distance;
  aim.x += between(world, -1, 1) * error;
  aim.y += between(world, -0.5, 0.5) * error - EYES_TO_CHEST;
  aim.z += between(world, -1, 1) * error;
  if (isGun && c.item.ammo) {
    const { muzzle } = gunPose(c, undefined, pose);
    if (isLineOfFireBlocked(c, muzzle, distance)) {
      // Over a low wall the head may still be in the clear.
      aim.y += EYES_TO_CHEST;
      if (isLineOfFireBlocked(c, muzzle, distance)) return false;
    }
    // Neither through a comrade, nor past one who covers the target.
    const isCovered =
      isTeammateBetween(ai, target, muzzle, aim) || isTeammateBetween(ai, target, muzzle, chest);
    if (isCovered || isTeammateBetween(ai, target, c.eyeWorld(eye), muzzle)) return false;
  }
  return c.attackAt(aim, flight);
}

/** The eyes may see past a corner or over a wall that is right in front of the muzzle. */
function isLineOfFireBlocked(c: Character, muzzle: V, distance: number): boolean {
  const isBlocked = (from: V, to: V, range: number): boolean =>
    c.world.rayStatic(from, direction.subVectors(to, from).normalize(), range) !== undefined;
  const barrel = c.eyeWorld(eye).distanceTo(muzzle);
  return isBlocked(eye, muzzle, barrel) || isBlocked(muzzle, aim, Math.min(MUZZLE_CLEARANCE, distance / 2));
}

/** Whether a shot from one point to another would hit a teammate, or a vehicle with one aboard. */
function isTeammateBetween({ world, c }: AiState, target: Character, from: V, to: V): boolean {
  const range = direction.subVectors(to, from).length();
  const { character, vehicle } = world.hitscan(from, direction.normalize(), range, c);
  if (character) return character !== target && character.alive && character.team === c.team;
  return vehicle !== target.vehicle && vehicle?.crew.some(({ team }) => team === c.team) === true;
}

/** Shoots at the perceived target while the motion set in this step continues. Returns whether it engaged. */
export function fireAtVisibleTarget(ai: AiState, dt: number): boolean {
  const { c, target } = ai;
  if (c.inVehicle || !target?.alive || target.removed || !ai.sees(target)) return false;
  c.moveVector(c.yaw, motion);
  const distance = feetOf(c, feet).distanceTo(target.eyeWorld(targetEye));
  if (c.capabilities.items) {
    // Decide first and select once: every switch restarts the weapon's cooldown.
    const key = weaponAgainst(ai, target, distance);
    if (!key) return false;
    readyWeapon(c, key);
  }
  face(c, targetEye);
  if (ai.mode !== 'attack') beginAttack(ai);
  c.input.aim = true;
  c.input.sprint = false;
  if (ai.attack(dt, target, targetEye, distance)) ai.setMode('approach');
  setMotion(c, motion);
  return true;
}

const isLauncher = (item: HeldItem | undefined): boolean =>
  item?.def.kind === 'gun' && projectileOf(item.def)?.splash !== undefined;

/** Undefined to hold fire. */
function weaponAgainst(ai: AiState, target: Character, distance: number): QuickKey | undefined {
  const { c, world } = ai;
  const { weapons } = c.inv;
  const countNear = (radius: number, isFriend: boolean): number =>
    world.characters.filter(
      ({ alive, team, pos }) =>
        alive && (team === c.team) === isFriend && pos.distanceTo(target.pos) <= radius,
    ).length;
  const launcher = INVENTORY.weapons.find((slot) => isLauncher(weapons[slot]) && isUsable(c, slot));
  const wantsRocket =
    launcher && distance >= ROCKET.minRange && (target.inVehicle || countNear(ROCKET.crowdRadius, false) > 1);
  const key = wantsRocket ? launcher : bestWeapon(ai, distance);
  const isExplosive = isLauncher(c.itemFor(key));
  if (!isExplosive || (distance >= ROCKET.safeRange && countNear(ROCKET.safeRadius, true) === 0)) return key;
  return weapons.sidearm ? 'sidearm' : undefined;
}
