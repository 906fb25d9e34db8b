import { PITCH_LIMIT } from '#content/stock/character.ts';
import { clamp } from '#core/math.ts';
import type { CameraController } from './cameraController.ts';
import { THIRD_CAMERA } from './thirdPersonCamera.ts';
import { VEHICLE_CAMERA } from './vehicleCamera.ts';

const FIRST_CAMERA: CameraController = {
  apiVersion: 1,
  label: 'First person',
  aim: 'forward',
  look: ({ actor }, _state, { dx, dy, sensitivity }) => ({
    yaw: actor.yaw - dx * sensitivity,
    pitch: clamp(actor.pitch - dy * sensitivity, -PITCH_LIMIT, PITCH_LIMIT),
  }),
  update: ({ eye, actor, fov }) => ({
    position: eye,
    rotation: actor.eyeRotation,
    fov,
    body: false,
    hands: true,
  }),
};

const SPECTATOR_CAMERA: CameraController = {
  apiVersion: 1,
  label: 'Spectator',
  aim: 'none',
  update: ({ actor, fov }) => ({
    position: actor.eye,
    rotation: actor.eyeRotation,
    fov,
    body: false,
    hands: false,
  }),
};

/** The built-in cameras by id. */
export const BUILTIN_CAMERAS = {
  first: FIRST_CAMERA,
  third: THIRD_CAMERA,
  vehicle: VEHICLE_CAMERA,
  spectator: SPECTATOR_CAMERA,
} as const;
