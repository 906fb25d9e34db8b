import { clamp, lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Euler, Quaternion } from '#scene/three.ts';
import {
  avoidWallsAround,
  distanceToHill,
  keepAboveFloor,
  roomAbove,
  SIDE_CLEARANCE,
} from './cameraClearance.ts';
import type { CameraContext, CameraController, Rotation } from './cameraController.ts';

export const THIRD_SETTINGS = Object.freeze({
  /** Metres behind the shoulder, from the hip and when aiming. */
  distance: 3.4,
  aimDistance: 1.7,
  /** The pivot's offset from the eye in metres: right and up. */
  shoulder: 0.6,
  height: 0.25,
  /** Radians. */
  pitchLimit: 1.25,
  /** Metres kept between the camera and walls. */
  clearance: 0.3,
  /** The rate per second at which the camera moves back out after an obstruction. */
  zoomOutRate: 6,
});

/** With what a derived camera changes; only `clearance` is the same for all. Detached callbacks have no camera. */
const settingsOf = (camera: CameraController<Orbit> | undefined): typeof THIRD_SETTINGS => ({
  ...THIRD_SETTINGS,
  ...camera?.settings,
});

/** Metres: the minimum distance from the pivot (unless a wall is closer still) and height above the ground. */
const MIN_DISTANCE = 0.25;
/** Metres. A body beside a wall can still lean this far, whichever way it faces. */
const MAX_LEAN = 0.3;
/** Radians up or down. */
const MAX_INITIAL_PITCH = 1;
/** Metres that the body may still walk while the pivot moves closer to it, before a wall begins beside them. */
const SOON_METRES = 0.5;
/** Rates per second at which the pivot moves sideways, and at which it may after a wall. */
const ASIDE_RATE = 10;
const AFTER_WALL_RATE = 2;
/** Metres of distance that the camera may lose in a frame for a pivot further from the body. */
const MAX_LOSS = 0.1;

/**
 * `dist` and `aside` are where the camera has got to: metres behind the pivot, and from the body to the pivot. `squeeze`
 * is by how many metres walls beside the body shorten the latter.
 */
type Orbit = { yaw: number; pitch: number; dist: number; aside?: number; squeeze?: number };

export interface ThirdPlacement {
  /** The point that the camera orbits. */
  readonly pivot: V;
  /** Metres from the body to the pivot. */
  readonly aside: number;
  /** Metres by which walls beside the body keep the pivot closer to it. */
  readonly squeeze: number;
  /** The unit view direction. */
  readonly dir: V;
  /** Metres from the pivot: the desired distance, and the distance available. */
  readonly want: number;
  readonly room: number;
}

const orbitRotation = ({ yaw, pitch }: Orbit): Quaternion =>
  new Quaternion().setFromEuler(new Euler(pitch, yaw, 0, 'YXZ'));

/**
 * The point at eye height that stays in place while the actor turns, and how far the actor leans to the right. A camera
 * that followed the eyes themselves would move when the actor turns to its crosshair, and so move the crosshair.
 */
function turningAxis({ actor, eye }: CameraContext): { axis: V; lean: number } {
  const axis = new V(...eye);
  const feet = actor.inVehicle ? undefined : actor.position;
  if (!feet) return { axis, lean: 0 };
  const [x, , z] = feet;
  const lean = (axis.x - x) * Math.cos(actor.worldYaw) - (axis.z - z) * Math.sin(actor.worldYaw);
  return { axis: axis.set(x, axis.y, z), lean: clamp(lean, -MAX_LEAN, MAX_LEAN) };
}

export function thirdPlacement(
  context: CameraContext,
  state: Orbit,
  dt = 0,
  { shoulder, height, distance, aimDistance } = THIRD_SETTINGS,
): ThirdPlacement {
  const rotation = orbitRotation(state);
  const dir = new V(0, 0, -1).applyQuaternion(rotation);
  const right = new V(1, 0, 0).applyQuaternion(rotation).setY(0).normalize();
  const { axis, lean } = turningAxis(context);
  const rise = roomAbove(context, axis, height);
  const back = dir.clone().negate();
  const want = lerp(distance, aimDistance, context.actor.aim);
  const place = (aside: number): ThirdPlacement => {
    const pivot = axis.clone().addScaledVector(right, aside);
    pivot.y += roomAbove(context, pivot, rise);
    return { pivot, aside, squeeze, dir, want, room: roomAlong(context, pivot, back, want) };
  };

  const full = shoulder + lean;
  const { free, soon } = roomBeside(context, axis, right, rise, full);
  const squeeze = -moveOut(-(state.squeeze ?? 0), soon - full, dt, AFTER_WALL_RATE);
  const last = state.aside ?? soon;
  const next = place(Math.min(free, lerp(last, full - squeeze, Math.min(1, dt * ASIDE_RATE))));
  if (next.aside <= last) return next;
  // Behind the end of a wall, the camera stays closer to the body instead of leaping in front of the wall.
  const kept = place(last);
  return next.room < kept.room - MAX_LOSS ? kept : next;
}

/** Metres to the right of the axis that are free for the pivot, and that still will be a little ahead and back. */
function roomBeside(
  context: CameraContext,
  axis: V,
  right: V,
  rise: number,
  want: number,
): { free: number; soon: number } {
  const { clearance } = THIRD_SETTINGS;
  const roomFrom = ({ x, z }: V, y: number): number => {
    const wall = context.ray([x, y, z], right.toArray(), want + clearance);
    return wall ? wall.distance - clearance : want;
  };
  const roomAfter = (distance: number): number => {
    const way = new V(right.z, 0, -right.x).multiplyScalar(Math.sign(distance));
    if (context.ray(axis.toArray(), way.toArray(), Math.abs(distance))) return want;
    return roomFrom(way.multiplyScalar(Math.abs(distance)).add(axis), axis.y);
  };
  const free = Math.min(...[context.actor.eye[1], axis.y, axis.y + rise].map((y) => roomFrom(axis, y)));
  return { free, soon: Math.min(free, roomAfter(SOON_METRES), roomAfter(-SOON_METRES)) };
}

/** Comes in at once, and moves back out at a rate per second. */
const moveOut = (last: number, room: number, dt: number, rate: number = THIRD_SETTINGS.zoomOutRate): number =>
  Math.min(room, lerp(last, room, Math.min(1, dt * rate)));

/** The free metres from the pivot towards the camera, at most `want`. Also avoids floors and ceilings along the way. */
function roomAlong(context: CameraContext, pivot: V, back: V, want: number): number {
  const walls = [0, -SIDE_CLEARANCE, SIDE_CLEARANCE].map((up) => {
    const wall = context.ray(
      [pivot.x, pivot.y + up, pivot.z],
      back.toArray(),
      want + THIRD_SETTINGS.clearance,
    );
    return wall ? roomBefore(wall.distance) : want;
  });
  const room = Math.min(...walls);
  const hill = distanceToHill(context, pivot, back, room);
  return hill === undefined ? room : roomBefore(hill);
}

const roomBefore = (wall: number): number =>
  Math.max(Math.min(MIN_DISTANCE, wall - SIDE_CLEARANCE), wall - THIRD_SETTINGS.clearance, 0);

/** Pulls a camera that was moved off the view axis in front of what hides the pivot from there. */
function keepInView(context: CameraContext, position: V, pivot: V): void {
  const away = position.clone().sub(pivot);
  const distance = away.length();
  if (distance === 0) return;
  away.divideScalar(distance);
  position.copy(pivot).addScaledVector(away, Math.min(distance, roomAlong(context, pivot, away, distance)));
}

/** An over-the-right-shoulder orbit camera with wall collision. */
export const THIRD_CAMERA: CameraController<Orbit> = Object.freeze<CameraController<Orbit>>({
  apiVersion: 1,
  label: 'Third person',
  aim: 'screen',
  scopeView: 'first',
  settings: THIRD_SETTINGS,
  create() {
    return { yaw: 0, pitch: 0, dist: settingsOf(this).distance };
  },
  activate({ actor }, state) {
    state.yaw = actor.worldYaw;
    state.pitch = clamp(actor.pitch, -MAX_INITIAL_PITCH, MAX_INITIAL_PITCH);
    state.dist = settingsOf(this).distance;
    // The last body may have stood beside a wall.
    delete state.aside;
    delete state.squeeze;
  },
  look(_context, state, { dx, dy, sensitivity }) {
    const { pitchLimit } = settingsOf(this);
    state.yaw -= dx * sensitivity;
    state.pitch = clamp(state.pitch - dy * sensitivity, -pitchLimit, pitchLimit);
    return undefined;
  },
  update(context, state, dt) {
    const settings = settingsOf(this);
    const { pivot, aside, squeeze, dir, room } = thirdPlacement(context, state, dt, settings);
    Object.assign(state, { aside, squeeze });
    state.dist = moveOut(state.dist, room, dt, settings.zoomOutRate);
    const position = pivot.clone().addScaledVector(dir, -state.dist);
    if (keepAboveFloor(context, position, MIN_DISTANCE)) keepInView(context, position, pivot);
    avoidWallsAround(context, position, state.yaw);
    return {
      position: position.toArray(),
      rotation: orbitRotation(state).toArray() as unknown as Rotation,
      aimSkip: position.distanceTo(pivot) + settings.shoulder,
      fov: context.fov,
      body: true,
      hands: false,
    };
  },
});
