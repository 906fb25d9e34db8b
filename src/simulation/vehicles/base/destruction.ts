// Damage, destruction and the burning wreck.
import { isWithin } from '#core/checks.ts';
import { V } from '#core/vector.ts';
import { weaponOf } from '../../combat/causeOfDeath.ts';
import { die } from '../../combat/die.ts';
import { MAX_DAMAGE } from '../../endlessDamage.ts';
import { axesOf, cornersOf } from '../../objects/physics/uprightBoxes.ts';
import { eject } from './crew.ts';
import { fromHullSpace } from './hullModel.ts';
import { isLostAtSea } from './sea.ts';
import type { Attacker, VehicleState } from './vehicleState.ts';

const DESTRUCTION_BLAST = { damage: 80, radius: 7 };
const LANDING_BLAST = { damage: 60, radius: 6 };
/** Metres above the origin. */
const BLAST_HEIGHT = 1.5;
const SMOKE_HEIGHT = 2;
const WRECK_SECONDS = 25;
/** A falling wreck's acceleration in m/s² and roll rate in rad/s. */
const WRECK_GRAVITY = 14;
const WRECK_ROLL_RATE = 1.5;
/** Per second. A wreck sinks with 0.9 m/s. */
const WATER_DRAG = 16;
/** Metres above the ground within which a wreck rests, and the fraction of its velocity that it keeps per step. */
const RESTING_HEIGHT = 0.05;
const RESTING_DAMPING = 0.9;
/** Metres above the ground below which a wreck only settles, without rolling. */
const SETTLING_HEIGHT = 0.5;
/** m/s downwards: a wreck that merely drops off a kerb lands without a blast. */
const MIN_BLAST_SPEED = 5;
/** Metres below the ground from which a wreck has fallen off the map. What crashes may be drawn less deep in the ground. */
const LOST_DEPTH = 5;
/** Metres below the ground at which it stops. */
const OUT_OF_SIGHT = 1000;
const PUFFS_PER_SECOND = 6;
const WRECK_SMOKE = { size: 3, gravity: -1.5, life: 2 };

/**
 * Whether friends spare the vehicle. An open one may be stolen, so it is on its crew's side. An empty one is on its
 * owners', but whoever spawned it may wreck it.
 */
function isSpared({ world, seats, team, sandboxOwner }: VehicleState, attacker: Attacker): boolean {
  if (world.friendlyFire) return false;
  const crew = seats.find(({ occupant }) => occupant)?.occupant;
  if (crew) return attacker.team === crew.team;
  return attacker.team === team && (sandboxOwner === undefined || attacker.participant?.id !== sandboxOwner);
}

const above = ({ x, y, z }: V, height: number): V => new V(x, y + height, z);

export function damage(
  vehicle: VehicleState,
  amount: number,
  kind: string,
  attacker?: Attacker,
  weapon?: string,
): void {
  if (!vehicle.alive || vehicle.removed || !(amount >= 0)) return;
  if (attacker && isSpared(vehicle, attacker)) return;
  const factor = kind === 'bullet' ? (vehicle.def.bulletMult ?? 1) : 1;
  vehicle.health -= Math.min(amount, MAX_DAMAGE) * factor;
  vehicle.sinceHurt = 0;
  if (attacker) {
    vehicle.lastAttacker = attacker;
    // A crash is credited to whoever shot the vehicle down.
    if (kind !== 'crash') vehicle.lastWeapon = weapon ?? weaponOf(attacker);
  }
  if (vehicle.health <= 0) vehicle.destroy(attacker);
}

export function destroy(vehicle: VehicleState, attacker: Attacker | undefined): void {
  if (!vehicle.alive) return;
  const { world, def, pos } = vehicle;
  vehicle.alive = false;
  vehicle.health = 0;
  const isEmpty = vehicle.seats.every(({ occupant }) => !occupant);
  // As its crew, which has got out, those who swim or drive close by survive a vehicle that sinks.
  if (isEmpty && isLostAtSea(world, def.kind, pos)) world.effects.burst(pos, 'splash', 40, 4, 5);
  else if (def.destruction?.explosion !== false) {
    world.explode(above(pos, BLAST_HEIGHT), {
      ...DESTRUCTION_BLAST,
      owner: attacker,
      skipVehicle: vehicle,
      weapon: `${def.name} explosion`,
    });
  }
  for (const seat of vehicle.seats) {
    const { occupant } = seat;
    seat.occupant = undefined;
    if (!occupant?.alive) continue;
    if (attacker && attacker.team !== occupant.team) occupant.lastAttacker = attacker;
    if (def.destruction?.killOccupants === false) eject(vehicle, occupant);
    else die(occupant, { attacker, weapon: attacker && vehicle.lastWeapon, wreck: def.name });
  }
  world.presentation.wreck(vehicle);
  world.onVehicleDestroyed(vehicle, attacker);
}

/** A wreck falls past walls onto what is below, explodes there after a real fall, and smokes until it is removed. */
export function stepWreck(vehicle: VehicleState, dt: number): void {
  const { world, pos, vel, def } = vehicle;
  vehicle.wreckT += dt;
  const clearance = vehicle.clearance();
  // Beyond the edge of a map without a sea, the ground's height is that of the edge, but nothing carries the wreck.
  const isLost = vel.y < -MIN_BLAST_SPEED && isWithin(-clearance, LOST_DEPTH, OUT_OF_SIGHT);
  if (clearance > RESTING_HEIGHT || isLost) {
    const { y } = pos;
    const ahead = new V(vel.x, 0, vel.z);
    const speed = ahead.length();
    if (speed > 0 && world.rayStatic(pos, ahead.divideScalar(speed), speed * dt + def.radius))
      vel.set(0, vel.y, 0);
    vel.y -= WRECK_GRAVITY * dt;
    const isInWater = y < world.waveHeight(pos.x, pos.z);
    if (isInWater) vel.multiplyScalar(Math.exp(-WATER_DRAG * dt));
    pos.addScaledVector(vel, dt);
    const floor = world.landingHeight(pos.x, pos.z, y);
    if (!isInWater && pos.y > floor + SETTLING_HEIGHT) vehicle.roll += WRECK_ROLL_RATE * dt;
    if (!isLost && pos.y <= floor + RESTING_HEIGHT) land(vehicle, floor);
  } else vel.multiplyScalar(RESTING_DAMPING);
  if (world.random() < PUFFS_PER_SECOND * dt) {
    world.effects.burst(above(pos, SMOKE_HEIGHT), 'smoke', 1, 0.5, 1, WRECK_SMOKE);
  }
  if (vehicle.wreckT > WRECK_SECONDS) vehicle.dispose();
}

/** Raises the model of a wreck that lies on its side or roof out of the ground, where its origin is. */
export function layWreck(vehicle: VehicleState): void {
  const { def, group, pos, world } = vehicle;
  const axes = axesOf(group.quaternion);
  const floor = pos.y - vehicle.clearance();
  // It has fallen out of the world.
  if (pos.y < floor - LOST_DEPTH) return;
  // Wings and nose may dig in. An aircraft would stand on the tip of one.
  const hasWings = def.kind === 'jet' || def.kind === 'plane';
  let depth = 0;
  for (const { x, y, z, w, h, l } of hasWings ? def.hitBoxes.slice(0, 1) : def.hitBoxes) {
    const middle = fromHullSpace(group, new V(x, y, z), new V());
    for (const corner of cornersOf([w, h, hasWings ? 0 : l], axes)) {
      corner.add(middle);
      // What is higher than the floor below the origin doesn't count, such as a bank or a roof beside the wreck.
      if (floor - corner.y <= depth) continue;
      const ground = Math.min(floor, world.landingHeight(corner.x, corner.z, pos.y));
      depth = Math.max(depth, ground - corner.y);
    }
  }
  if (depth === 0) return;
  group.position.y += depth;
  group.updateMatrixWorld();
}

function land(vehicle: VehicleState, floor: number): void {
  const { world, def, pos, vel } = vehicle;
  const isHard = -vel.y >= MIN_BLAST_SPEED;
  pos.y = floor;
  vel.set(0, 0, 0);
  // Whoever got out into the water is still close.
  if (!isHard || floor < world.waveHeight(pos.x, pos.z)) return;
  world.explode(pos, {
    ...LANDING_BLAST,
    owner: vehicle.lastAttacker,
    skipVehicle: vehicle,
    weapon: `${def.name} wreck`,
  });
}
