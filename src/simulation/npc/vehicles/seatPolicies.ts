// What an NPC does in a seat when it has no given destination.
import type { CrewRole } from '#content/stock/vehicleTypes.ts';
import { wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { driveTo } from './driving.ts';
import { heliPilot } from './heliPilot.ts';
import { jetPilot } from './jetPilot.ts';
import type { SeatBrain } from './seatBrain.ts';

/** The stock cannon's shell, in m/s and m/s². */
const SHELL = { speed: 160, gravity: 9.8 };
/** A tank holds its ground between these distances from its target, in metres. */
const STAND_OFF = { min: 25, max: 90 };
/** It doesn't reverse if there is water deeper than `depth` this far behind it. In metres. */
const WATER = { behind: 8, depth: 1 };

const point = new V();
const muzzle = new V();
const lead = new V();

function lookAhead({ c, v }: SeatBrain, pitch: number, sweep = 0): void {
  c.yaw = wrapAngle(v.heading + Math.PI + sweep);
  c.pitch = pitch;
}

function driver(brain: SeatBrain): void {
  const goal = brain.goal();
  if (goal) driveTo(brain, goal.x, goal.z);
}

function isWaterBehind({ v }: SeatBrain): boolean {
  const { x, y, z } = v.toWorld(point.set(0, 0, -WATER.behind), point);
  // A bridge or a jetty is ground.
  return v.world.waveHeight(x, z) - v.world.groundHeight(x, z, y) > WATER.depth;
}

function tankDriver(brain: SeatBrain): void {
  const { c, v } = brain;
  const target = brain.retarget(0.6, 180);
  if (!target) {
    driver(brain);
    lookAhead(brain, 0);
    return;
  }
  brain.pointOf(target, point);
  const { barrel } = v.anchors;
  if (barrel) barrel.getWorldPosition(muzzle);
  else muzzle.copy(v.pos);
  brain.look(brain.ballistic(point, muzzle, SHELL.speed, SHELL.gravity, target.velocity(lead), lead), muzzle);
  brain.aimAt(point);
  // The vehicle only shoots once its turret is lined up.
  c.input.fire = true;
  const distance = v.pos.distanceTo(point);
  if (distance > STAND_OFF.max) driveTo(brain, point.x, point.z);
  else if (distance < STAND_OFF.min && !isWaterBehind(brain)) c.input.moveY = -0.6;
}

/** Fires bursts at the target within range. Returns false if there is none. */
function gun(brain: SeatBrain, range: number, on: number, off: number): boolean {
  const target = brain.retarget(0.4, range);
  if (!target) return false;
  brain.look(brain.pointOf(target, point));
  brain.c.input.fire = brain.burst(on, off);
  return true;
}

function tankGunner(brain: SeatBrain): void {
  if (!gun(brain, 150, 1.2, 0.6)) lookAhead(brain, 0, 1.2 * Math.sin(0.4 * brain.stateT));
}

function heliGunner(brain: SeatBrain): void {
  if (!gun(brain, 220, 1.5, 0.5)) lookAhead(brain, -0.4);
}

type Policy = (brain: SeatBrain) => void;

/** The policy of each seat role. A seat with any other role does nothing. */
export const ROLES: ReadonlyMap<string, Policy> = new Map(
  Object.entries({
    driver,
    tankDriver,
    tankGunner,
    heliPilot,
    heliGunner,
    jetPilot,
  } satisfies Record<CrewRole, Policy>),
);
