import { clamp, flatDistance, headingFromDir, wrapAngle } from '#core/math.ts';
import type { Waypoint } from '../../navigation/smoothPath.ts';
import { Navigator } from '../navigator/navigator.ts';
import type { SeatBrain } from './seatBrain.ts';

/** No vehicle meets a waypoint as exactly as a walker; it would circle it instead. In metres. */
const ARRIVE = { radius: 3.5, height: 3 };
const REPATH_METRES = 12;
/** For how long a stuck vehicle reverses: a car must also turn meanwhile. */
const REVERSE_SECONDS = { car: 2.5, tank: 1.5 };
/** A car slows to `cornering` m/s for every waypoint, braking at `deceleration` m/s², and to `stopped` at the end. */
const BRAKING = { cornering: 6, deceleration: 5, stopped: 0.5 };
/**
 * A tank turns on the spot when it is more than `pivot` radians off course: in a curve it would stray from its route, and
 * against the houses beside it. So it slows to `cornering` m/s for every waypoint, braking at `deceleration` m/s². Below
 * `turnRate` rad/s it is stuck.
 */
const TANK = { pivot: 0.3, steering: 5, cornering: 2, deceleration: 3, turnRate: 0.1 };
/** Radians off course. */
const OFF_COURSE = { slight: 0.5, behind: 2.4 };

/** Follows a route on the tank grid. Returns false when there is nothing to steer at, or the route failed. */
export function driveTo(brain: SeatBrain, x: number, z: number): boolean {
  const { world, v, dt } = brain;
  const { input } = brain.c;
  brain.navi ??= new Navigator(world, v, { nav: world.tankNav, paths: world.tankPaths }, { arrive: ARRIVE });
  const { navi } = brain;
  const { failures } = navi;
  navi.goTo(x, z, { repath: REPATH_METRES });
  const next = navi.steer(isPivoting(brain) ? 0 : dt);
  if (brain.reverseT > 0) {
    brain.reverseT -= dt;
    input.moveY = -0.8;
    // In reverse, the wheels turn a car the other way.
    input.moveX = v.kind === 'car' && next ? Math.sign(courseError(brain, next)) : brain.side;
    return true;
  }
  if (navi.failed) {
    navi.reset();
    brain.goalP = undefined;
    brain.reverseT = REVERSE_SECONDS[v.kind === 'car' ? 'car' : 'tank'];
    return false;
  }
  if (!next) {
    // A car would coast past its goal and circle back to it for ever.
    const ahead = v.vel.x * Math.sin(v.heading) + v.vel.z * Math.cos(v.heading);
    if (v.kind === 'car' && Math.abs(ahead) > BRAKING.stopped) input.moveY = -Math.sign(ahead);
    return false;
  }
  const offCourse = courseError(brain, next);
  if (v.kind === 'car') {
    // Wheels can't pivot out of a stall.
    if (navi.failures > failures) brain.reverseT = REVERSE_SECONDS.car;
    steerCar(brain, offCourse, flatDistance(next, v.pos));
  } else steerTank(brain, offCourse, flatDistance(next, v.pos));
  return true;
}

/** By how many radians the vehicle would have to turn towards the point. */
const courseError = ({ v }: SeatBrain, { x, z }: Waypoint): number =>
  wrapAngle(headingFromDir(x - v.pos.x, z - v.pos.z) - v.heading);

/** Whether a tank turns on the spot, which the navigator would take for a stall. */
function isPivoting(brain: SeatBrain): boolean {
  const { v, dt, lastHeading } = brain;
  brain.lastHeading = v.heading;
  const turned = Math.abs(wrapAngle(v.heading - lastHeading));
  return v.kind === 'tank' && v.speed() < TANK.cornering && turned > TANK.turnRate * dt;
}

function steerTank({ c: { input }, v }: SeatBrain, offCourse: number, room: number): void {
  const { pivot, steering, cornering, deceleration } = TANK;
  const { maxSpeed } = v.def;
  input.moveX = clamp(-steering * offCourse, -1, 1);
  input.moveY =
    Math.abs(offCourse) > pivot
      ? 0
      : Math.min(1, Math.sqrt(cornering ** 2 + 2 * deceleration * room) / maxSpeed);
}

function steerCar({ c: { input }, v }: SeatBrain, offCourse: number, distance: number): void {
  const angle = Math.abs(offCourse);
  const speed = v.speed();
  const room = angle < OFF_COURSE.slight ? distance : 0;
  input.moveX = clamp(-2 * offCourse, -1, 1);
  if (angle > OFF_COURSE.behind && speed < 2) {
    input.moveX = -input.moveX;
    input.moveY = -0.4;
  } else if (speed ** 2 > BRAKING.cornering ** 2 + 2 * BRAKING.deceleration * room) input.moveY = -1;
  else input.moveY = angle < OFF_COURSE.slight ? 1 : 0.3;
}
