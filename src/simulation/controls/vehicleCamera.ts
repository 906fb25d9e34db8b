import { clamp, lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { avoidWallsAround } from './cameraClearance.ts';
import type { CameraContext, CameraController } from './cameraController.ts';
import { THIRD_SETTINGS } from './thirdPersonCamera.ts';

/** Metres above the occupant's eye: a point over the roof, towards which the camera retreats. */
const PIVOT_HEIGHT = 1.5;
/** In metres, as those below. */
const MAX_RANGE = 1000;
/** Half the width below which an obstacle, such as a lamp post, a sign or a trunk, doesn't stop the camera. */
const POST_RADIUS = 0.7;
/** The camera steps aside by as much, or the post would split the view. */
const SIDESTEP = 1.1;
/** How far above and below the camera an awning in front of a wall stops it, too. */
const AWNING_HEIGHT = 0.5;
/** Between a post's front and the point from which the ray goes on. */
const POST_DEPTH = 0.5;
const MAX_POSTS = 6;
/** Per second. */
const SIDESTEP_RATE = 4;
const UP = [0, 1, 0] as const;

/** Where the camera is: the fraction of the seat camera's distance, and metres to the right. */
type Boom = { extension: number; aside: number };

/** The seat's own camera, pulled in where a wall or ceiling would hide the vehicle. */
export const VEHICLE_CAMERA: CameraController<Boom> = {
  apiVersion: 1,
  label: 'Vehicle',
  aim: 'none',
  create: () => ({ extension: 1, aside: 0 }),
  update(context, state, dt) {
    const { clearance, zoomOutRate } = THIRD_SETTINGS;
    const { position, rotation } = context.vehiclePose();
    const { eye } = context.actor;
    const ceiling = context.ray(eye, UP, PIVOT_HEIGHT + clearance);
    const pivot = new V(...eye);
    pivot.y += ceiling ? Math.max(0, ceiling.distance - clearance) : PIVOT_HEIGHT;
    const boom = new V(...position).sub(pivot);
    const right = new V(boom.z, 0, -boom.x).normalize();
    const { room, aside } = roomAlong(context, pivot, boom, right);
    state.extension = Math.min(room, lerp(state.extension, room, Math.min(1, dt * zoomOutRate)));
    state.aside = lerp(state.aside, aside, Math.min(1, dt * SIDESTEP_RATE));
    pivot.addScaledVector(right, state.aside);
    state.extension = extensionInFront(context, pivot, boom, state.extension);
    pivot.addScaledVector(boom, state.extension);
    avoidWallsAround(context, pivot, Math.atan2(boom.x, boom.z));
    return {
      position: pivot.toArray(),
      rotation,
      fov: context.fov,
      body: false,
      hands: false,
    };
  },
};

/** Less than `extension` if that would put the camera into an obstacle, such as a post that it is still stepping past. */
function extensionInFront(context: CameraContext, pivot: V, boom: V, extension: number): number {
  const { clearance } = THIRD_SETTINGS;
  const length = boom.length();
  if (length === 0) return extension;
  const direction = boom.clone().divideScalar(length);
  const distance = extension * length;
  const from = Math.max(0, distance - POST_DEPTH);
  const origin = pivot.clone().addScaledVector(direction, from);
  const obstacle = context.ray(origin.toArray(), direction.toArray(), distance + clearance - from);
  return obstacle ? clamp((from + obstacle.distance - clearance) / length, 0, extension) : extension;
}

/** The fraction of the boom that no wall blocks, and the metres to the right that clear the view of posts. */
function roomAlong(context: CameraContext, pivot: V, boom: V, right: V): { room: number; aside: number } {
  const { clearance } = THIRD_SETTINGS;
  const length = boom.length();
  if (length === 0) return { room: 1, aside: 0 };
  const direction = boom.clone().divideScalar(length);
  const range = Math.min(length + clearance, MAX_RANGE);
  /** Metres along the boom to the first obstacle behind `from`, for a ray beside or above it. */
  const cast = (aside: number, up = 0, from = 0): number => {
    const origin = pivot.clone().addScaledVector(right, aside).addScaledVector(direction, from);
    origin.y += up;
    const hit = context.ray(origin.toArray(), direction.toArray(), Math.max(0, range - from));
    return hit ? from + hit.distance : Infinity;
  };
  const castPastPosts = (up: number): number => {
    const wall = Math.min(cast(-POST_RADIUS, up), cast(POST_RADIUS, up)) - POST_RADIUS;
    let obstacle = cast(0, up);
    for (let n = 0; n < MAX_POSTS && obstacle < wall; n++) obstacle = cast(0, up, obstacle + POST_DEPTH);
    return obstacle;
  };

  const first = cast(0);
  if (first === Infinity) return { room: 1, aside: 0 };
  const behindPosts = castPastPosts(0);
  const wall = Math.min(behindPosts, castPastPosts(AWNING_HEIGHT), castPastPosts(-AWNING_HEIGHT));
  const room = clamp((wall - clearance) / length, 0, 1);
  if (behindPosts === first) return { room, aside: 0 };
  const side = [SIDESTEP, -SIDESTEP].find((aside) => cast(aside) > room * length + clearance / 2);
  return { room, aside: side ?? 0 };
}
