import { lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CameraContext, CameraController } from './cameraController.ts';
import { THIRD_SETTINGS } from './thirdPersonCamera.ts';

/** Metres above the occupant's eye: a point over the roof, towards which the camera retreats. */
const PIVOT_HEIGHT = 1.5;
/** Metres: the longest boom that is tested, and the half width below which an obstacle is ignored. */
const MAX_RANGE = 1000;
const POST_RADIUS = 0.7;
const UP = [0, 1, 0] as const;

/** The fraction of the seat camera's distance that is free of walls. */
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
    const room = freeFraction(context, pivot, boom);
    state.extension = Math.min(room, lerp(state.extension, room, Math.min(1, dt * zoomOutRate)));
    return {
      position: pivot.addScaledVector(boom, state.extension).toArray(),
      rotation,
      fov: context.fov,
      body: false,
      hands: false,
    };
  },
};

function freeFraction(context: CameraContext, pivot: V, boom: V): number {
  const { clearance } = THIRD_SETTINGS;
  const length = boom.length();
  if (length === 0) return 1;
  const side = new V(boom.z, 0, -boom.x).normalize();
  const range = Math.min(length + clearance, MAX_RANGE);
  const cast = (offset: number) =>
    context.ray(pivot.clone().addScaledVector(side, offset).toArray(), boom.toArray(), range);
  const hit = cast(0);
  // The camera would jump at every lamp post and tree trunk that it passes.
  if (!hit || !(cast(-POST_RADIUS) || cast(POST_RADIUS))) return 1;
  return Math.max(0, hit.distance - clearance) / length;
}
