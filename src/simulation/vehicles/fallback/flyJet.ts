import { approach, approachAngle, clamp, headingFromDir, lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Euler, Quaternion } from '#scene/three.ts';
import { isSea } from '../base/sea.ts';
import { guideJet, type JetState, NOSE_HEIGHT } from './jetGuidance.ts';

/** Per second: at full input, and the loss without a pilot. */
const THROTTLE = { rate: 0.7, idleRate: 1 };
/** The steering rate in rad/s, the nose-up range in radians, and the lift-off height in metres. */
const RUNWAY = { brakingFactor: 1.5, turnRate: 0.4, minPitch: 0.14, maxPitch: 0.3, liftOff: 2 };
/** Radians per rad/s of turn, the limit in radians, and the rate per second. */
const BANK = { gain: 1.2, max: 1.3, rate: 3 };
/** Factors on `accel`, `minSpeed` and `maxSpeed`, and the loss in a vertical climb in m/s². */
const AIRSPEED = { accelFactor: 0.6, minFactor: 0.7, maxFactor: 1.1, climbLoss: 6 };
/** Metres: the nose's reach into walls, and the height at which the ground or water destroys it. */
const CRASH = { reach: 3, height: 0.3 };
/** Metres above the terrain. */
const GEAR_HEIGHT = 15;
const MIN_DT = 0.0001;
const NO_ROTATION = new Quaternion();

const forward = new V();
const previous = new V();
const wanted = new V();
const origin = new V();
const arc = new Quaternion();
const turn = new Quaternion();
const attitude = new Euler(0, 0, 0, 'YXZ');

/** Kinematic flight, for worlds without physics. Once airborne, it never lands again. */
export function flyJet(jet: JetState, dt: number): void {
  const pilot = jet.seats[0]?.occupant;
  const ground = jet.world.map.heightAt(jet.pos.x, jet.pos.z);
  jet.throttle = clamp(
    jet.throttle + (pilot ? pilot.input.moveY * THROTTLE.rate : -THROTTLE.idleRate) * dt,
    0,
    1,
  );
  guideJet(jet, jet.forward(forward), jet.pos.y - ground, dt, wanted);
  if (jet.grounded) taxi(jet, ground, dt);
  else fly(jet, dt);
  if (!jet.alive) return;
  jet.vel.copy(jet.forward(forward)).multiplyScalar(jet.speedF);
  jet.heading = headingFromDir(forward.x, forward.z);
  const { gear } = jet.parts;
  if (gear) gear.visible = jet.grounded || jet.pos.y - ground < GEAR_HEIGHT;
}

function taxi(jet: JetState, ground: number, dt: number): void {
  const { def, pos, world } = jet;
  const target = jet.throttle * def.maxSpeed;
  jet.speedF = approach(
    jet.speedF,
    target,
    def.accel * (target < jet.speedF ? RUNWAY.brakingFactor : 1) * dt,
  );
  const heading = approachAngle(jet.heading, headingFromDir(wanted.x, wanted.z), RUNWAY.turnRate * dt);
  const isRotating = jet.speedF >= def.takeoffSpeed;
  const pitch = isRotating ? clamp(Math.asin(wanted.y), RUNWAY.minPitch, RUNWAY.maxPitch) : 0;
  jet.quat.setFromEuler(attitude.set(-pitch, heading, 0));
  pos.addScaledVector(jet.forward(forward), jet.speedF * dt);
  pos.y = Math.max(pos.y, ground);
  if (pos.y > ground + RUNWAY.liftOff) {
    jet.grounded = false;
    jet.climbOut = true;
  } else if (isSea(world, pos.x, pos.z)) jet.destroy();
}

function fly(jet: JetState, dt: number): void {
  const { def, pos, world } = jet;
  previous.copy(forward);
  arc.setFromUnitVectors(forward, wanted);
  forward.applyQuaternion(turn.copy(NO_ROTATION).rotateTowards(arc, def.pitchRate * dt)).normalize();
  const turnRate = previous.cross(forward).y / Math.max(dt, MIN_DT);
  jet.bank = lerp(jet.bank, clamp(-BANK.gain * turnRate, -BANK.max, BANK.max), Math.min(1, BANK.rate * dt));
  const pitch = Math.asin(clamp(forward.y, -1, 1));
  jet.quat.setFromEuler(attitude.set(-pitch, headingFromDir(forward.x, forward.z), jet.bank));

  const target = lerp(def.minSpeed, def.maxSpeed, jet.throttle);
  const accel = def.accel * (target > jet.speedF ? AIRSPEED.accelFactor : 1);
  const speed = approach(jet.speedF, target, accel * dt) - forward.y * AIRSPEED.climbLoss * dt;
  jet.speedF = clamp(speed, AIRSPEED.minFactor * def.minSpeed, AIRSPEED.maxFactor * def.maxSpeed);

  origin.copy(pos).setY(pos.y + NOSE_HEIGHT);
  if (world.rayStatic(origin, forward, jet.speedF * dt + CRASH.reach)) {
    jet.destroy();
    return;
  }
  pos.addScaledVector(forward, jet.speedF * dt);
  const ground = world.map.heightAt(pos.x, pos.z);
  const surface = ground < 0 ? Math.max(ground, world.waveHeight(pos.x, pos.z)) : ground;
  if (pos.y < surface + CRASH.height) jet.destroy();
}
