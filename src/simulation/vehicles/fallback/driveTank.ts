import type { TankSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { approach, lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { takeDamage } from '../../combat/takeDamage.ts';
import { targetSpeed } from '../../controls/vehicleLaws/bodyFrame.ts';
import { inBox } from '../base/hitBoxes.ts';
import { isSea } from '../base/sea.ts';
import type { VehicleState } from '../base/vehicleState.ts';

interface TankState extends VehicleState<TankSpec> {
  speedF: number;
  syncGroup(): void;
  toLocal(point: V, out: V): V;
}

const BRAKING_FACTOR = 2.2;
/** Up to this speed in m/s, the tank turns faster by the factor. */
const PIVOT = { speed: 0.5, factor: 1.2 };
/** Metres: how far ahead water is probed, and the terrain height from which it is too deep. */
const WADING = { ahead: 3.5, floor: -0.4 };
/** Three collision circles: their offsets along the hull and their span in metres, and their share of the radius. */
const CIRCLES = { offsets: [2.2, 0, -2.2], bottom: 0.4, top: 2.4, radiusFactor: 0.75 };
/** The fraction of its speed that the tank keeps per step against a wall. */
const SCRAPING = 0.85;
/** Metres: vehicles higher above the terrain aren't in the way, and closer ones give no direction to push in. */
const OTHERS = { maxAltitude: 3, minDistance: 0.01 };
/** Metres: where the ground is sampled for the tilt. The tilt follows at `rate` per second. */
const TILT = { probeHeight: 1.5, halfLength: 3, halfWidth: 1.6, rate: 6 };
/** The minimum speed in m/s, the tested height above the feet and the reach ahead in metres, and the hit. */
const RUN_OVER = { speed: 3, height: 0.6, ahead: 0.1, damage: 250, impulse: 10 };
/** Metres around the hit boxes. Characters are pushed out of the hull at every step, so they are never inside it. */
const RUN_OVER_MARGIN = 0.4;

const forward = new V();
const point = new V();

/** Kinematic skid steering, for worlds without physics. */
export function driveTank(tank: TankState, dt: number): void {
  const { def, world, pos } = tank;
  const driver = tank.seats[0]?.occupant;
  const { moveX = 0, moveY = 0 } = driver?.input ?? {};
  const target = targetSpeed(moveY, def);
  const isBraking = (target - tank.speedF) * tank.speedF < 0;
  tank.speedF = approach(tank.speedF, target, def.accel * (isBraking ? BRAKING_FACTOR : 1) * dt);
  tank.heading -= moveX * def.turnRate * dt * (Math.abs(tank.speedF) <= PIVOT.speed ? PIVOT.factor : 1);

  tank.forward(forward);
  point.copy(pos).addScaledVector(forward, tank.speedF * dt + Math.sign(tank.speedF) * WADING.ahead);
  if (isSea(world, point.x, point.z, WADING.floor)) tank.speedF = 0;
  pos.addScaledVector(forward, tank.speedF * dt);
  avoidWalls(tank);
  avoidVehicles(tank);
  followGround(tank, dt);
  tank.vel.copy(forward).multiplyScalar(tank.speedF);
  if (driver && Math.abs(tank.speedF) > RUN_OVER.speed) runOver(tank, driver);
}

function avoidWalls(tank: TankState): void {
  const { world, pos, def } = tank;
  let isPushed = false;
  for (const offset of CIRCLES.offsets) {
    const { x, z } = point.copy(pos).addScaledVector(forward, offset);
    world.pushCircle(point, def.radius * CIRCLES.radiusFactor, pos.y + CIRCLES.bottom, pos.y + CIRCLES.top);
    isPushed ||= point.x !== x || point.z !== z;
    pos.x += point.x - x;
    pos.z += point.z - z;
  }
  if (isPushed) tank.speedF *= SCRAPING;
}

function avoidVehicles(tank: TankState): void {
  const { pos, def, world } = tank;
  for (const other of world.vehicles) {
    if (other === tank || other.removed) continue;
    const distance = point.subVectors(pos, other.pos).setY(0).length();
    const overlap = def.radius + other.def.radius - distance;
    if (overlap <= 0 || distance <= OTHERS.minDistance || other.altitude() > OTHERS.maxAltitude) continue;
    pos.addScaledVector(point, overlap / 2 / distance);
  }
}

function followGround(tank: TankState, dt: number): void {
  const { world, pos } = tank;
  const { halfLength, halfWidth } = TILT;
  const from = pos.y + TILT.probeHeight;
  const groundAt = (ahead: number, left: number): number =>
    world.groundHeight(
      pos.x + forward.x * ahead + forward.z * left,
      pos.z + forward.z * ahead - forward.x * left,
      from,
    );
  pos.y = groundAt(0, 0);
  const pitch = Math.atan2(groundAt(-halfLength, 0) - groundAt(halfLength, 0), 2 * halfLength);
  const roll = Math.atan2(groundAt(0, halfWidth) - groundAt(0, -halfWidth), 2 * halfWidth);
  const blend = Math.min(1, TILT.rate * dt);
  tank.pitch = lerp(tank.pitch, pitch, blend);
  tank.roll = lerp(tank.roll, roll, blend);
}

function runOver(tank: TankState, driver: CharacterState): void {
  tank.syncGroup();
  for (const victim of tank.world.characters) {
    if (victim.state !== 'ground' || victim.team === tank.team) continue;
    tank.toLocal(point.copy(victim.pos).setY(victim.pos.y + RUN_OVER.height), point);
    point.z -= Math.sign(tank.speedF) * RUN_OVER.ahead;
    if (!tank.def.hitBoxes.some((box) => inBox(point, box, RUN_OVER_MARGIN))) continue;
    takeDamage(victim, RUN_OVER.damage, undefined, driver, forward, RUN_OVER.impulse, { kind: 'crush' });
  }
}
