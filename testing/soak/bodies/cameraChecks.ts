// What is wrong with what a player sees.
import { RADIANS_PER_PIXEL } from '#client/controls/readOnFoot.ts';
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { PerspectiveCamera } from '#scene/three.ts';
import { type Check, lastSeconds } from './check.ts';
import { type Frame, isAboard } from './frame.ts';
import { obstacleBetween } from './obstacles.ts';

/** As the window's. */
export const newCamera = (): PerspectiveCamera => new PerspectiveCamera(72, 16 / 9, 0.05, 1500);

/** Metres above the feet. */
const LOWEST_EYE = 0.2;

/** Points of the image, from −1 to 1, at which a wall may be nearer than the camera draws. */
const ACROSS = [-1, -0.5, 0, 0.5, 1];
const IMAGE = ACROSS.flatMap((x) => ACROSS.map((y) => new V(x, y, -1)));
/** The part of the image that may show what is behind a wall. */
const MAX_SEEN_THROUGH = 0.2;
/** Metres that eyes may move in a frame, beyond the body's own movement. */
const MAX_EYE_LEAP = 0.3;
/** Degrees that a view may turn in a frame, beyond the mouse movement. */
const MAX_TURN = 3;
/** Seconds for which something may hide the body. */
const MAX_HIDDEN = 0.25;
/** Metres that the camera of a dead player may move in a frame, beyond the corpse's or the wreck's own movement. */
const MAX_DEATH_LEAP = 0.5;
/** Points of a body: the fraction of its height, and metres to the side. */
const BODY_POINTS = [
  [0.9, 0],
  [0.6, -0.2],
  [0.6, 0.2],
  [0.4, 0],
  [0.15, 0],
] as const;
/** The camera looks over the shoulder, past a corner that may hide the body. */
const SHOULDER = [1.1, 0.5] as const;

const nearPlane = newCamera().projectionMatrixInverse;
const corner = new V();
const axis = new V();
const point = new V();
const aside = new V();

/** The part of the image, in percent, that shows what is behind a wall. */
function seenThrough(world: World, { camera, rotation }: Frame): number {
  const blocked = IMAGE.filter((point) => {
    corner.copy(point).applyMatrix4(nearPlane).applyQuaternion(rotation).add(camera);
    return obstacleBetween(world, camera, corner) !== undefined;
  });
  const part = blocked.length / IMAGE.length;
  return part > MAX_SEEN_THROUGH ? part * 100 : 0;
}

/** Someone who lies at the edge of a roof looks down beside it. */
const isBehindWall = (world: World, { camera, pos }: Frame): boolean =>
  obstacleBetween(world, axis.copy(pos).setY(Math.max(camera.y, pos.y + LOWEST_EYE)), camera) !== undefined;

function isHidden(world: World, { camera, rotation, pos, height, state }: Frame): boolean {
  aside.set(1, 0, 0).applyQuaternion(rotation);
  const [tall, points] = state === 'dead' ? [0.4, BODY_POINTS] : [height, [SHOULDER, ...BODY_POINTS]];
  return points.every(([up, side]) => {
    point.copy(pos).addScaledVector(aside, side);
    point.y += up * tall;
    return obstacleBetween(world, camera, point) !== undefined;
  });
}

const moved = (before: Frame, now: Frame): number =>
  now.camera.distanceTo(before.camera) - now.pos.distanceTo(before.pos);

const isAlive = ({ state }: Frame): boolean => state !== 'dead';

const swims = ({ state }: Frame): boolean => state === 'swim';

/** Metres that the eyes move beyond the body's own movement; 0 if it is little. */
function eyeLeap(before: Frame, now: Frame): number {
  const leap = now.view === 'first' ? moved(before, now) : 0;
  return leap > MAX_EYE_LEAP ? leap : 0;
}

const sits = ({ state }: Frame): boolean => state === 'seat';

/** Measures two frames in a row of the same camera, on foot, aboard or seated in both. */
const between =
  (measure: (before: Frame, now: Frame) => number): Check['measure'] =>
  (frames) => {
    const [before, now] = [frames.at(-2), frames.at(-1)];
    if (!before || !now || before.view !== now.view) return 0;
    return isAboard(before) === isAboard(now) && sits(before) === sits(now) ? measure(before, now) : 0;
  };

/** Measures for how long the body has been hidden. */
const hidden =
  (isMeant: (frame: Frame) => boolean): Check['measure'] =>
  (frames, world) => {
    const recent = lastSeconds(frames, MAX_HIDDEN);
    return recent.length > 0 && recent.every((frame) => isMeant(frame) && isHidden(world, frame))
      ? MAX_HIDDEN
      : 0;
  };

export const CAMERA_CHECKS: readonly Check[] = [
  {
    kind: 'the eyes see through a wall',
    unit: '%',
    measure(frames, world) {
      const now = frames.at(-1);
      if (now?.view !== 'first') return 0;
      return isBehindWall(world, now) ? 100 : seenThrough(world, now);
    },
  },
  {
    kind: 'the camera sees through a wall',
    unit: '%',
    measure(frames, world) {
      const now = frames.at(-1);
      return now && now.view !== 'first' ? seenThrough(world, now) : 0;
    },
  },
  {
    kind: 'the eyes leap',
    unit: 'm',
    measure: between((before, now) => (swims(before) === swims(now) ? eyeLeap(before, now) : 0)),
  },
  {
    kind: 'the eyes leap into the water or out of it',
    unit: 'm',
    measure: between((before, now) => (swims(before) === swims(now) ? 0 : eyeLeap(before, now))),
  },
  {
    kind: 'the view turns by itself',
    unit: '°',
    measure: between((before, now) => {
      const mouse = Math.hypot(...now.segment.mouse) * now.dt * RADIANS_PER_PIXEL;
      const turn = ((now.rotation.angleTo(before.rotation) - mouse) * 180) / Math.PI;
      return isAlive(now) && !isAboard(now) && turn > MAX_TURN ? turn : 0;
    }),
  },
  { kind: 'the body is hidden', unit: 's', measure: hidden((frame) => frame.view === 'third') },
  { kind: 'the dead see a wall', unit: 's', measure: hidden((frame) => !isAlive(frame)) },
  {
    kind: "the dead's camera leaps",
    unit: 'm',
    measure: (frames, world) =>
      between((before, now) => {
        const leap = isAlive(before) ? 0 : moved(before, now);
        if (leap <= MAX_DEATH_LEAP) return 0;
        // A cut shows a body again whose middle has slid behind something.
        point.copy(now.pos).y += LOWEST_EYE;
        return obstacleBetween(world, before.camera, point) === undefined ? leap : 0;
      })(frames, world),
  },
];
