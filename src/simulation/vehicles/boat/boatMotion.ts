// A boat's animated parts, and its kinematic motion in worlds without physics.
import { lerp, wrapAngle } from '#core/math.ts';
import { rudderGrip } from '../../controls/vehicleLaws/boatLaw.ts';
import { targetSpeed } from '../../controls/vehicleLaws/bodyFrame.ts';
import type { BoatState } from './boatState.ts';

/** rad/s at full speed. */
const PROPELLER_RATE = 35;
/** The parts that are oars, and how far they swing at full speed, in radians. */
export const OAR_PARTS = ['oarL', 'oarR'] as const;
export const OAR_SWING = 0.5;
/** Per second. */
const SINKING_DRAG = 1.5;
/** The descent's coefficients in m/s² and m/s, and the rates and limits of its tilt in rad/s and radians. */
const SINKING = {
  quadratic: 0.22,
  linear: 0.3,
  pitchRate: 0.12,
  maxPitch: 0.5,
  rollRate: 0.08,
  maxRoll: 0.4,
};

export function animateParts(boat: BoatState, dt: number): void {
  const { propeller, oarL, oarR } = boat.parts;
  const { propulsionMode, rowPeriod = 1.4 } = boat.type.physics;
  boat.animationTime += dt;
  const power = Math.min(1, Math.abs(boat.speed) / Math.max(boat.type.maxSpeed, 1));
  if (propeller) propeller.rotation.z += PROPELLER_RATE * power * dt;
  if (propulsionMode !== 'row') return;
  const angle = Math.sin((2 * Math.PI * boat.animationTime) / rowPeriod) * OAR_SWING * power;
  if (oarL) oarL.rotation.y = angle;
  if (oarR) oarR.rotation.y = -angle;
}

export function sail(boat: BoatState, dt: number): void {
  const { type, throttle } = boat;
  if (boat.sinking) boat.speed *= 1 - SINKING_DRAG * dt;
  else {
    const target = targetSpeed(throttle, type);
    boat.speed = lerp(boat.speed, target, Math.min(1, dt * (throttle === 0 ? type.coastDrag : type.accel)));
    boat.heading = wrapAngle(boat.heading + boat.steer * type.turnRate * dt * rudderGrip(boat.speed));
  }
  boat.x += Math.sin(boat.heading) * boat.speed * dt;
  boat.z += Math.cos(boat.heading) * boat.speed * dt;
}

/** Poses the model on four wave samples, lowered and tilted by the time that it has been sinking. */
export function float({ world, type, group, x, z, heading, sinkT, sinkDir }: BoatState): void {
  // A package's boat that isn't to rock may have zeros here, or nothing.
  const { length = 0, width = 0, pitchDamp = 0, rollDamp = 0 } = { ...type.wave };
  const sin = Math.sin(heading);
  const cos = Math.cos(heading);
  const surface = (ahead: number, left: number): number => {
    const atX = x + sin * ahead + cos * left;
    const atZ = z + cos * ahead - sin * left;
    const water = world.waveHeight(atX, atZ);
    // Where there is no water, the hull stands on the ground.
    return water > -Infinity ? water : world.map.heightAt(atX, atZ) - type.floatOffset;
  };
  const bow = surface(length, 0);
  const stern = surface(-length, 0);
  const left = surface(0, width);
  const right = surface(0, -width);
  const depth = SINKING.quadratic * sinkT * sinkT + SINKING.linear * sinkT;
  group.position.set(x, (bow + stern + left + right) / 4 + type.floatOffset - depth, z);
  group.rotation.set(
    Math.atan((stern - bow) / (2 * length || 1)) * pitchDamp +
      Math.min(SINKING.maxPitch, SINKING.pitchRate * sinkT),
    heading,
    Math.atan((left - right) / (2 * width || 1)) * rollDamp +
      Math.min(SINKING.maxRoll, SINKING.rollRate * sinkT) * sinkDir,
  );
  group.updateMatrixWorld();
}
