import { clamp, lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Euler, Quaternion } from '#scene/three.ts';
import type { CameraContext, CameraController, Rotation } from './cameraController.ts';
import type { Vector } from './movementController.ts';

export const THIRD_SETTINGS = Object.freeze({
  /** Metres behind the shoulder, at the hip and aimed. */
  distance: 3.4,
  aimDistance: 1.7,
  /** Metres from the eye to the point that the camera turns around: to the right, and up. */
  shoulder: 0.6,
  height: 0.25,
  /** Radians. */
  pitchLimit: 1.25,
  /** Metres that the camera keeps from walls. */
  clearance: 0.3,
  /** A second: how fast it goes back once a wall is gone. */
  zoomOutRate: 6,
});

/** Metres: no wall brings the camera closer unless it is closer itself, nor does the ground. */
const CLOSEST = 0.25;
/** Metres that a wall keeps from the middle of the picture: any nearer, and its edge would show what is behind. */
const BESIDE = 0.12;
/** Radians: how far up or down it looks at first. */
const FIRST_PITCH = 1;

type Orbit = { yaw: number; pitch: number; dist: number };

export interface ThirdPlacement {
  /** The point that the camera turns around. */
  readonly pivot: V;
  /** The unit direction of the view. */
  readonly dir: V;
  /** Metres from the pivot: what the camera wants, and what it can have. */
  readonly want: number;
  readonly room: number;
}

const turned = ({ yaw, pitch }: Orbit): Quaternion =>
  new Quaternion().setFromEuler(new Euler(pitch, yaw, 0, 'YXZ'));
const list = ({ x, y, z }: V): Vector => [x, y, z];

export function thirdPlacement(context: CameraContext, state: Orbit): ThirdPlacement {
  const { shoulder, height, clearance, distance, aimDistance } = THIRD_SETTINGS;
  const { actor } = context;
  const rotation = turned(state);
  const dir = new V(0, 0, -1).applyQuaternion(rotation);
  const right = new V(1, 0, 0).applyQuaternion(rotation).setY(0).normalize();
  const pivot = new V(...context.eye).addScaledVector(right, shoulder);
  pivot.y += height;
  const side = context.ray(actor.eye, list(right), shoulder + clearance);
  if (side) pivot.addScaledVector(right, side.distance - shoulder - clearance);

  const want = lerp(distance, aimDistance, actor.aim);
  const back = context.ray(list(pivot), list(dir.clone().negate()), want + clearance);
  return { pivot, dir, want, room: back ? roomBefore(back.distance) : want };
}

const roomBefore = (wall: number): number =>
  Math.max(Math.min(CLOSEST, wall - BESIDE), wall - THIRD_SETTINGS.clearance, 0);

/** Walls that run along the view come close without ever being behind the camera. */
function keepBeside(context: CameraContext, position: V, yaw: number): void {
  for (const side of [-1, 1]) {
    const away = new V(Math.cos(yaw) * side, 0, -Math.sin(yaw) * side);
    const wall = context.ray(list(position), list(away), BESIDE);
    if (wall) position.addScaledVector(away, wall.distance - BESIDE);
  }
}

/** Over the right shoulder, as far back as there is room. */
export const THIRD_CAMERA: CameraController<Orbit> = Object.freeze<CameraController<Orbit>>({
  apiVersion: 1,
  label: 'Third person',
  aim: 'screen',
  scopeView: 'first',
  settings: THIRD_SETTINGS,
  create: () => ({ yaw: 0, pitch: 0, dist: THIRD_SETTINGS.distance }),
  activate({ actor }, state) {
    state.yaw = actor.worldYaw;
    state.pitch = clamp(actor.pitch, -FIRST_PITCH, FIRST_PITCH);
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
    keepBeside(context, position, state.yaw);
    const ground = context.groundHeight(position.x, position.z, position.y);
    position.y = Math.max(position.y, ground + CLOSEST);
    return {
      position: list(position),
      rotation: turned(state).toArray() as unknown as Rotation,
      aimSkip: position.distanceTo(pivot) + shoulder,
      fov: context.fov,
      body: true,
      hands: false,
    };
  },
});
