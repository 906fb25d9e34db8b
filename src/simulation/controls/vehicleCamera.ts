import { lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CameraContext, CameraController } from './cameraController.ts';
import { THIRD_SETTINGS } from './thirdPersonCamera.ts';

/** Metres above the occupant's eye: a point over the roof, towards which the camera retreats. */
const PIVOT_HEIGHT = 1.5;
/** In metres. */
const MAX_RANGE = 1000;
/** Half the width in metres below which an obstacle, such as a lamp post, a sign or a trunk, doesn't stop the camera. */
const POST_RADIUS = 0.7;
/** Metres between a post's front and the point from which the ray goes on. */
const POST_DEPTH = 0.5;
const MAX_POSTS = 8;
/** A post within this distance in front of the camera, in metres, would split the view. */
const MIN_POST_DISTANCE = 1.5;
const UP = [0, 1, 0] as const;

/** The fraction of the seat camera's distance at which the camera is. */
type Boom = { extension: number };

/** The seat's own camera, pulled in where a wall or ceiling would hide the vehicle. */
export const VEHICLE_CAMERA: CameraController<Boom> = {
  apiVersion: 1,
  label: 'Vehicle',
  aim: 'none',
  create: () => ({ extension: 1 }),
  update(context, state, dt) {
    const { clearance, zoomOutRate } = THIRD_SETTINGS;
    const { position, rotation } = context.vehiclePose();
    const { eye } = context.actor;
    const ceiling = context.ray(eye, UP, PIVOT_HEIGHT + clearance);
    const pivot = new V(...eye);
    pivot.y += ceiling ? Math.max(0, ceiling.distance - clearance) : PIVOT_HEIGHT;
    const boom = new V(...position).sub(pivot);
    const { room, target } = roomAlong(context, pivot, boom);
    state.extension = Math.min(room, lerp(state.extension, target, Math.min(1, dt * zoomOutRate)));
    return {
      position: pivot.addScaledVector(boom, state.extension).toArray(),
      rotation,
      fov: context.fov,
      body: false,
      hands: false,
    };
  },
};

/** The fractions of the boom that no wall blocks, and at which no post is close in front of the camera. */
function roomAlong(context: CameraContext, pivot: V, boom: V): { room: number; target: number } {
  const { clearance } = THIRD_SETTINGS;
  const length = boom.length();
  if (length === 0) return { room: 1, target: 1 };
  const direction = boom.clone().divideScalar(length);
  const side = new V(boom.z, 0, -boom.x).normalize();
  const range = Math.min(length + clearance, MAX_RANGE);
  /** Metres from the pivot to the first obstacle behind `from`. */
  const cast = (offset: number, from = 0): number => {
    const origin = pivot.clone().addScaledVector(side, offset).addScaledVector(direction, from);
    const hit = context.ray(origin.toArray(), direction.toArray(), Math.max(0, range - from));
    return hit ? from + hit.distance : Infinity;
  };

  let obstacle = cast(0);
  if (obstacle === Infinity) return { room: 1, target: 1 };
  const beside = Math.min(cast(-POST_RADIUS), cast(POST_RADIUS));
  let post = -Infinity;
  for (let n = 0; n < MAX_POSTS && obstacle < beside - POST_RADIUS; n++) {
    post = obstacle;
    obstacle = cast(0, post + POST_DEPTH);
  }
  const room = Math.min(length, Math.max(0, obstacle - clearance));
  const target = room - post < MIN_POST_DISTANCE ? Math.max(0, post - clearance) : room;
  return { room: room / length, target: Math.min(room, target) / length };
}
