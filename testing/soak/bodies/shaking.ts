// Movement to and fro, step after step, while no key or mouse movement changes.
import { wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Euler } from '#scene/three.ts';
import type { Check } from './check.ts';
import type { Frame } from './frame.ts';
import { JUMP } from './script.ts';

/** So many reversals within so many steps are seen as shaking. */
const REVERSALS = 6;
const STEPS = 12;
/** Smaller movements to and fro are not seen: metres and degrees. */
const MIN_METRES = 0.01;
const MIN_DEGREES = 0.3;
const DEGREES = 180 / Math.PI;

const moveBetween = (from: V, to: V): V => to.clone().sub(from);

/** The mean size of the movements to and fro; 0 if there are few. */
function reversal(points: readonly V[], min: number, move: (from: V, to: V) => V): number {
  const moves = points.slice(1).map((point, n) => move(points[n] ?? point, point));
  const sizes = moves.slice(1).flatMap((next, n) => {
    const last = moves[n] ?? next;
    const size = Math.min(next.length(), last.length());
    return next.dot(last) < 0 && size > min ? [size] : [];
  });
  return sizes.length < REVERSALS ? 0 : sizes.reduce((sum, size) => sum + size, 0) / sizes.length;
}

/** Measures a point of each frame. */
const shaking =
  (point: (frame: Frame) => V, min: number, move = moveBetween): Check['measure'] =>
  (frames) => {
    const recent = frames.slice(-STEPS);
    const segment = recent[0]?.segment;
    if (recent.length < STEPS || segment?.keys.includes(JUMP) || segment?.mouse.some((speed) => speed !== 0))
      return 0;
    return recent.every((frame) => frame.segment === segment) ? reversal(recent.map(point), min, move) : 0;
  };

/** Where the camera is beside the body. Its height is its own, since only the feet move up and down stairs in steps. */
const besideBody = ({ camera, pos }: Frame): V => new V(camera.x - pos.x, camera.y, camera.z - pos.z);

const angles = new Euler(0, 0, 0, 'YXZ');

/** Yaw and pitch. */
function viewAngles({ rotation }: Frame): V {
  const { x, y } = angles.setFromQuaternion(rotation);
  return new V(y, x, 0);
}

/** In degrees. */
const turnBetween = (from: V, to: V): V =>
  new V(wrapAngle(to.x - from.x), to.y - from.y, 0).multiplyScalar(DEGREES);

export const SHAKING_CHECKS: readonly Check[] = [
  { kind: 'the body shakes', unit: 'm', measure: shaking(({ pos }) => pos, MIN_METRES) },
  {
    kind: 'the body turns to and fro',
    unit: '°',
    measure: shaking(({ yaw }) => new V(yaw), MIN_DEGREES, turnBetween),
  },
  { kind: 'the camera shakes', unit: 'm', measure: shaking(besideBody, MIN_METRES) },
  { kind: 'the camera turns to and fro', unit: '°', measure: shaking(viewAngles, MIN_DEGREES, turnBetween) },
];
