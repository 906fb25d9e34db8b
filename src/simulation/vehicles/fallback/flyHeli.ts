import type { HeliSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { approach, clamp, lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { aimAngle } from '../base/crew.ts';
import { isSea } from '../base/sea.ts';
import type { VehicleState } from '../base/vehicleState.ts';

interface HeliState extends VehicleState<HeliSpec> {
  rotorSpin: number;
  floorY(): number;
}

/** Metres: the start of the ground query, the start and length of the roof ray, and the height that counts as landed. */
const FLOOR = { from: 1, rayFrom: 1.5, rayLength: 2.5, landed: 0.05 };
const SIDEWAYS_FACTOR = 0.6;
const VERTICAL_ACCEL_FACTOR = 1.5;
/** m/s, without a pilot. */
const SINK_RATE = 3;
/** Per second. */
const SPOOL = { up: 0.8, down: 0.3 };
/** The ray's height in metres; the speeds in m/s from which walls are tested and hurt; damage per m/s. */
const WALL = { height: 1.8, minSpeed: 0.5, crashSpeed: 6, damage: 14, bounce: 0.3 };
/** The sink rate in m/s from which a landing hurts; damage per m/s; the horizontal speed kept per step. */
const TOUCHDOWN = { crashSpeed: 8, damage: 25, friction: 0.85 };
/** Metres above the water, and outside the map's bounds. */
const DITCHING_HEIGHT = 0.4;
const BOUNDS_MARGIN = 200;
/** Radians at full speed, followed at `rate` per second. */
const LEAN = { pitch: 0.28, roll: 0.3, rate: 3 };
const DOWN = new V(0, -1, 0);

const forward = new V();
const right = new V();
const wanted = new V();
const origin = new V();
const direction = new V();

export function floorUnder({ world, pos }: VehicleState): number {
  const ground = world.groundHeight(pos.x, pos.z, pos.y + FLOOR.from);
  const roof = world.rayStatic(origin.copy(pos).setY(pos.y + FLOOR.rayFrom), DOWN, FLOOR.rayLength);
  return roof ? Math.max(ground, origin.y - roof.t) : ground;
}

/** Kinematic flight, for worlds without physics. */
export function flyHeli(heli: HeliState, dt: number): void {
  const { def, pos, vel } = heli;
  steer(heli, dt);
  const change = def.accel * dt;
  vel.set(
    approach(vel.x, wanted.x, change),
    approach(vel.y, wanted.y, change * VERTICAL_ACCEL_FACTOR),
    approach(vel.z, wanted.z, change),
  );
  heli.rotorSpin = clamp(heli.rotorSpin + (heli.seats[0]?.occupant ? SPOOL.up : -SPOOL.down) * dt, 0, 1);
  const blend = Math.min(1, LEAN.rate * dt);
  bounceOffWalls(heli, dt);
  pos.addScaledVector(vel, dt);
  touchDown(heli);
  keepInBounds(heli);
  heli.pitch = lerp(heli.pitch, (vel.dot(forward) / (def.maxSpeed || 1)) * LEAN.pitch, blend);
  heli.roll = lerp(heli.roll, (vel.dot(right) / (def.maxSpeed || 1)) * LEAN.roll, blend);
}

/** Turns towards the pilot's view, and sets the wanted velocity. */
function steer(heli: HeliState, dt: number): void {
  const { def } = heli;
  const pilot = heli.seats[0]?.occupant;
  const isLanded = heli.pos.y <= heli.floorY() + FLOOR.landed;
  if (pilot && !isLanded) heli.heading += clamp(aimAngle(heli, pilot), -def.yawRate * dt, def.yawRate * dt);
  heli.forward(forward);
  right.set(-forward.z, 0, forward.x);
  wanted.set(0, pilot || isLanded ? 0 : -SINK_RATE, 0);
  if (!pilot) return;
  const { moveX, moveY, up, down } = pilot.input;
  const climb = (up ? 1 : 0) - (down ? 1 : 0);
  if (isLanded && climb <= 0) return;
  wanted.addScaledVector(forward, moveY * def.maxSpeed);
  wanted.addScaledVector(right, moveX * def.maxSpeed * SIDEWAYS_FACTOR).setY(climb * def.climbRate);
}

function bounceOffWalls(heli: HeliState, dt: number): void {
  const { world, def, pos, vel } = heli;
  const speed = vel.length();
  if (speed <= WALL.minSpeed) return;
  origin.copy(pos).setY(pos.y + WALL.height);
  direction.copy(vel).divideScalar(speed);
  const hit = world.rayStatic(origin, direction, speed * dt + def.radius);
  // A roof under the skids is for `touchDown`: bouncing off it would make landing there impossible.
  if (!hit || (direction.y < 0 && origin.y + direction.y * hit.t <= pos.y + FLOOR.landed)) return;
  if (speed > WALL.crashSpeed) heli.damage(speed * WALL.damage, 'crash', heli.lastAttacker);
  vel.multiplyScalar(-WALL.bounce);
}

function touchDown(heli: HeliState): void {
  const { pos, vel } = heli;
  const floor = heli.floorY();
  if (pos.y >= floor) return;
  pos.y = floor;
  if (vel.y < -TOUCHDOWN.crashSpeed) heli.damage(-vel.y * TOUCHDOWN.damage, 'crash', heli.lastAttacker);
  vel.set(vel.x * TOUCHDOWN.friction, Math.max(0, vel.y), vel.z * TOUCHDOWN.friction);
}

function keepInBounds(heli: HeliState): void {
  const { world, def, pos, vel } = heli;
  if (pos.y > def.ceiling) {
    pos.y = def.ceiling;
    vel.y = Math.min(0, vel.y);
  }
  if (isSea(world, pos.x, pos.z) && pos.y < world.waveHeight(pos.x, pos.z) + DITCHING_HEIGHT) heli.destroy();
  const { minX, maxX, minZ, maxZ } = world.map.bounds;
  pos.x = clamp(pos.x, minX - BOUNDS_MARGIN, maxX + BOUNDS_MARGIN);
  pos.z = clamp(pos.z, minZ - BOUNDS_MARGIN, maxZ + BOUNDS_MARGIN);
}
