import { clamp, lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Euler, Quaternion } from '#scene/three.ts';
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

/** Metres: the minimum distance from the pivot (unless a wall is closer still) and height above the ground. */
const MIN_DISTANCE = 0.25;
/** Minimum metres from a wall, so that the near plane doesn't clip through it. */
const SIDE_CLEARANCE = 0.12;
/** Radians up or down. */
const MAX_INITIAL_PITCH = 1;

type Orbit = { yaw: number; pitch: number; dist: number };

export interface ThirdPlacement {
  /** The point that the camera orbits. */
  readonly pivot: V;
  /** The unit view direction. */
  readonly dir: V;
  /** Metres from the pivot: the desired distance, and the distance available. */
  readonly want: number;
  readonly room: number;
}

const orbitRotation = ({ yaw, pitch }: Orbit): Quaternion =>
  new Quaternion().setFromEuler(new Euler(pitch, yaw, 0, 'YXZ'));

export function thirdPlacement(context: CameraContext, state: Orbit): ThirdPlacement {
  const { shoulder, height, clearance, distance, aimDistance } = THIRD_SETTINGS;
  const { actor } = context;
  const rotation = orbitRotation(state);
  const dir = new V(0, 0, -1).applyQuaternion(rotation);
  const right = new V(1, 0, 0).applyQuaternion(rotation).setY(0).normalize();
  const pivot = new V(...context.eye).addScaledVector(right, shoulder);
  pivot.y += height;
  const side = context.ray(actor.eye, right.toArray(), shoulder + clearance);
  if (side) pivot.addScaledVector(right, side.distance - shoulder - clearance);

  const want = lerp(distance, aimDistance, actor.aim);
  const back = context.ray(pivot.toArray(), dir.clone().negate().toArray(), want + clearance);
  return { pivot, dir, want, room: back ? roomBefore(back.distance) : want };
}

const roomBefore = (wall: number): number =>
  Math.max(Math.min(MIN_DISTANCE, wall - SIDE_CLEARANCE), wall - THIRD_SETTINGS.clearance, 0);

/** Pushes the camera away from walls parallel to the view, which the backward ray misses. */
function avoidSideWalls(context: CameraContext, position: V, yaw: number): void {
  for (const side of [-1, 1]) {
    const away = new V(Math.cos(yaw) * side, 0, -Math.sin(yaw) * side);
    const wall = context.ray(position.toArray(), away.toArray(), SIDE_CLEARANCE);
    if (wall) position.addScaledVector(away, wall.distance - SIDE_CLEARANCE);
  }
}

/** An over-the-right-shoulder orbit camera with wall collision. */
export const THIRD_CAMERA: CameraController<Orbit> = Object.freeze<CameraController<Orbit>>({
  apiVersion: 1,
  label: 'Third person',
  aim: 'screen',
  scopeView: 'first',
  settings: THIRD_SETTINGS,
  create: () => ({ yaw: 0, pitch: 0, dist: THIRD_SETTINGS.distance }),
  activate({ actor }, state) {
    state.yaw = actor.worldYaw;
    state.pitch = clamp(actor.pitch, -MAX_INITIAL_PITCH, MAX_INITIAL_PITCH);
    state.dist = THIRD_SETTINGS.distance;
  },
  look(_context, state, { dx, dy, sensitivity }) {
    const { pitchLimit } = THIRD_SETTINGS;
    state.yaw -= dx * sensitivity;
    state.pitch = clamp(state.pitch - dy * sensitivity, -pitchLimit, pitchLimit);
    return undefined;
  },
  update(context, state, dt) {
    const { pivot, dir, room } = thirdPlacement(context, state);
    const { zoomOutRate, shoulder } = THIRD_SETTINGS;
    state.dist =
      room < state.dist ? room : Math.min(room, lerp(state.dist, room, Math.min(1, dt * zoomOutRate)));
    const position = pivot.clone().addScaledVector(dir, -state.dist);
    avoidSideWalls(context, position, state.yaw);
    const ground = context.groundHeight(position.x, position.z, position.y);
    position.y = Math.max(position.y, ground + MIN_DISTANCE);
    return {
      position: position.toArray(),
      rotation: orbitRotation(state).toArray() as unknown as Rotation,
      aimSkip: position.distanceTo(pivot) + shoulder,
      fov: context.fov,
      body: true,
      hands: false,
    };
  },
});
