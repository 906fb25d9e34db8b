// The weapons mounted on seats: reloading, muzzles and firing.
import { MUZZLE_PAIRS } from '#content/definitions/vehicles/mountedWeapons.ts';
import type { MountedWeapon, VehicleSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { PHYSICS } from '#content/stock/physics.ts';
import { VEHICLE_WEAPONS, type VehicleGun } from '#content/stock/vehicleWeapons.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import type { BulletHit } from '../../combat/combatWorld.ts';
import { MAX_FLIGHT_SECONDS } from '../../combat/ordnance/ordnance.ts';
import { takeDamage } from '../../combat/takeDamage.ts';
import { COOLDOWN_EPSILON } from '../../combat/weapons/attack.ts';
import { AIM_RANGE } from '../../controls/viewLimits.ts';
import { emitGuarded } from '../../emitGuarded.ts';
import { fromHullSpace, type HullPlacement, toHullSpace } from './hullModel.ts';
import type { SeatWeapon, VehicleSeat, VehicleState } from './vehicleState.ts';

const ORDNANCE_LOOKS = new Map([
  ['bombs', 'bomb'],
  ['heliRockets', 'rocket'],
]);
const BULLET_IMPULSE = 6;
const BOAT_DAMAGE_FACTOR = 0.25;
/** Metres: an aim point beyond `from` is in the sky, for which a gun is raised as for one at `range`. */
const SKY = { from: AIM_RANGE - 50, range: 300 };
const MUZZLE_SMOKE = { size: 2, gravity: -1, life: 1 };

export function seatWeapon({ weapons }: VehicleSpec, id: string): SeatWeapon {
  const table: Readonly<Record<string, MountedWeapon | undefined>> =
    weapons && Object.hasOwn(weapons, id) ? weapons : VEHICLE_WEAPONS;
  const def = table[id];
  if (!def) throw new Error(`Unknown mounted weapon: ${id}`);
  return { id, def, ammo: def.magazine, cooldown: 0, reloadT: 0, side: false };
}

/** Whether the occupant of its seat holds the weapon's trigger. */
export const isTriggered = ({ def }: SeatWeapon, { input }: CharacterState): boolean =>
  (def.secondary ? input.fire2 : input.fire) === true;

/** Each weapon fires at most once per step, and not in the step that ends its reload. */
export function updateWeapons(vehicle: VehicleState, seat: VehicleSeat, dt: number): void {
  for (const weapon of seat.weapons) {
    // Below zero by what this step is later than the end of the cooldown.
    const left = weapon.cooldown > 0 ? weapon.cooldown - dt : 0;
    weapon.cooldown = left > COOLDOWN_EPSILON ? left : 0;
    if (weapon.reloadT > 0) {
      weapon.reloadT = Math.max(0, weapon.reloadT - dt);
      if (weapon.reloadT === 0) weapon.ammo = weapon.def.magazine;
      continue;
    }
    if (!seat.occupant?.alive || !isTriggered(weapon, seat.occupant)) continue;
    if (weapon.cooldown > 0 || weapon.ammo <= 0 || !vehicle.canFire(seat, weapon)) continue;
    vehicle.fire(seat, weapon);
    // As with hand-held guns, what a shot is late is taken off the next interval.
    weapon.cooldown += Math.max(left, -weapon.cooldown / 2);
  }
}

/** Writes the world position of the next shot's muzzle. Paired muzzles alternate with every call. */
export function muzzle({ anchors, group }: VehicleState, weapon: SeatWeapon, out: V): V {
  const own = anchors[weapon.id];
  if (own) return own.getWorldPosition(out);
  const [left, right] = MUZZLE_PAIRS.get(weapon.def.from)?.map((id) => anchors[id]) ?? [];
  if (!left || !right) return (anchors[weapon.def.from] ?? group).getWorldPosition(out);
  weapon.side = !weapon.side;
  return (weapon.side ? left : right).getWorldPosition(out);
}

/**
 * How many metres above its target, at `offset` from the muzzle, a shell has to be aimed, since it falls, in steps of
 * `dt`. What is out of reach gets the elevation that carries farthest. No bullet falls.
 */
export function shellDrop({ def }: SeatWeapon, offset: V, dt = 0): number {
  if (def.kind !== 'shell' || def.inherit) return 0;
  const { speed, gravity = PHYSICS.ordnanceGravity } = def;
  const distance = Math.max(1, offset.length());
  const range = distance > SKY.from ? SKY.range : distance;
  const height = (offset.y / distance) * range;
  // The flatter of the two arcs to the target: its time t solves |offset + up * gravity * t² / 2| = speed * t.
  const fall = gravity * range;
  const lead = Math.max(speed ** 2 - gravity * height, fall);
  const fastest = range * Math.sqrt(2 / (lead + Math.sqrt(lead ** 2 - fall ** 2)));
  const flight = Math.min(fastest, MAX_FLIGHT_SECONDS);
  return (0.5 * gravity * flight * (flight + dt) * distance) / range;
}

/**
 * The unit direction from a muzzle to the occupant's aim point, or along its view while it has none. A player's shells
 * are raised for their drop, so that they hit what is under the crosshair.
 */
export function towardAimPoint(occupant: CharacterState, weapon: SeatWeapon, origin: V, out: V): V {
  if (!occupant.aimPoint) return occupant.lookDir(out);
  out.subVectors(occupant.aimPoint, origin);
  if (occupant.isPlayer) out.y += shellDrop(weapon, out);
  return out.normalize();
}

/** Where the occupant sees the vehicle: a remote player sees it late. */
const seenHull = (vehicle: VehicleState, occupant: CharacterState | undefined): HullPlacement =>
  (occupant && vehicle.world.seenBy?.(occupant)?.hull(vehicle)) ?? vehicle.group;

/** The hull that a weapon fires from. Bullets hit what the shooter sees, so they start where the shooter sees it. */
export const firingHull = (
  vehicle: VehicleState,
  shooter: CharacterState,
  { def }: SeatWeapon,
): HullPlacement => (def.kind === 'hitscan' ? seenHull(vehicle, shooter) : vehicle.group);

/** The direction of a gun that is fixed to the hull. */
export const alongHull = (vehicle: VehicleState, { occupant }: VehicleSeat, out: V): V =>
  out.set(0, 0, 1).applyQuaternion(seenHull(vehicle, occupant).quaternion);

export function fire(vehicle: VehicleState, seat: VehicleSeat, weapon: SeatWeapon): void {
  const shooter = seat.occupant;
  if (!shooter) return;
  const { world } = vehicle;
  const { def } = weapon;
  const pos = vehicle.muzzle(weapon, new V());
  if (def.kind === 'hitscan') {
    const local = toHullSpace(vehicle.group, pos, new V());
    const origin = fromHullSpace(firingHull(vehicle, shooter, weapon), local, new V());
    const direction = vehicle.fireDirection(seat, weapon, origin, new V());
    const { point, effect } = fireBullet(vehicle, shooter, def, origin, direction);
    world.effects.shot(pos, point, effect, false);
  } else {
    const direction = vehicle.fireDirection(seat, weapon, pos, new V());
    const vel = def.inherit ? vehicle.vel.clone() : direction.multiplyScalar(def.speed);
    const look = ORDNANCE_LOOKS.get(weapon.id) ?? 'shell';
    world.ordnance.fire({ pos, vel, def, owner: shooter, vehicle, look });
    if (!def.inherit) world.effects.burst(pos, 'smoke', 4, 0.6, 0.6, MUZZLE_SMOKE);
  }
  weapon.cooldown = def.interval;
  weapon.ammo--;
  if (weapon.ammo <= 0 && def.reload) weapon.reloadT = def.reload;
  const { sound: rate = 1, volume = 1 } = def;
  emitGuarded(world, 'vehicleShot', { pos, rate, volume, character: shooter });
}

function fireBullet(
  { world }: VehicleState,
  shooter: CharacterState,
  { spread, range, damage, ammo }: VehicleGun,
  origin: V,
  direction: V,
): BulletHit {
  const scatter = (): number => (world.random() * 2 - 1) * spread;
  direction.add(new V(scatter(), scatter(), scatter())).normalize();
  const hit = world.hitscan(origin, direction, range, shooter);
  const { point, character, vehicle, boat } = hit;
  if (character) {
    takeDamage(character, damage, point, shooter, direction, BULLET_IMPULSE, { kind: 'bullet', ammo });
  } else if (vehicle) vehicle.damage(damage, 'bullet', shooter);
  else boat?.damage(damage * BOAT_DAMAGE_FACTOR, point);
  return hit;
}
