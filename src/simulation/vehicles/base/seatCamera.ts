// The third-person cameras of seats.
import { V } from '#core/vector.ts';
import { Euler, Matrix4, Quaternion } from '#scene/three.ts';
import type { VehicleState } from './vehicleState.ts';

/** A smoothed camera pose, and the world time of its last update. */
export interface CameraState {
  time: number;
  readonly position: V;
  readonly rotation: Quaternion;
}

/** Metres above the terrain. */
const MIN_HEIGHT = 1.2;
const DEFAULT_CAMERA = { dist: 6, height: 2 };
/** A smoothed camera cuts after a longer pause, in seconds, or a longer jump, in metres. */
const MAX_PAUSE = 0.25;
const MAX_JUMP = 100;
/** Metres ahead of the nose that the chase camera looks at. */
const CHASE_LOOK_AHEAD = 250;
const UP = new V(0, 1, 0);

const view = new Euler(0, 0, 0, 'YXZ');
const target = new V();
const lookAt = new Matrix4();

function keepAboveTerrain({ world }: VehicleState, position: V): V {
  return position.setY(Math.max(position.y, world.map.heightAt(position.x, position.z) + MIN_HEIGHT));
}

/** Orbits the vehicle with the occupant's view. */
export function orbitCamera(
  vehicle: VehicleState,
  index: number,
  yaw: number,
  pitch: number,
  position: V,
  rotation: Quaternion,
): V {
  const { dist, height } = vehicle.seats[index]?.def.camera ?? DEFAULT_CAMERA;
  rotation.setFromEuler(view.set(pitch, yaw, 0));
  position.set(0, 0, dist).applyQuaternion(rotation).add(vehicle.pos);
  position.y += height;
  return keepAboveTerrain(vehicle, position);
}

/** Follows the aircraft's nose, with a level horizon. */
export function chaseCamera(vehicle: VehicleState, index: number, position: V, rotation: Quaternion): V {
  const { dist, height } = vehicle.seats[index]?.def.camera ?? DEFAULT_CAMERA;
  position.copy(vehicle.pos).addScaledVector(vehicle.forward(target), -dist);
  position.y += height;
  keepAboveTerrain(vehicle, position);
  target.multiplyScalar(CHASE_LOOK_AHEAD).add(vehicle.pos);
  rotation.setFromRotationMatrix(lookAt.lookAt(position, target, UP));
  return position;
}

/** Replaces a pose by one that follows it with exponential smoothing. */
export function smoothCamera(
  vehicle: VehicleState,
  states: Map<number, CameraState>,
  index: number,
  position: V,
  rotation: Quaternion,
): V {
  const { time } = vehicle.world;
  const state = states.get(index);
  if (!state || Math.abs(time - state.time) > MAX_PAUSE || state.position.distanceTo(position) > MAX_JUMP) {
    states.set(index, { time, position: position.clone(), rotation: new Quaternion().copy(rotation) });
    return position;
  }
  const { response = 10, rotationResponse = 12 } = vehicle.seats[index]?.def.camera ?? {};
  const dt = Math.max(0, time - state.time);
  state.time = time;
  rotation.copy(state.rotation.slerp(rotation, 1 - Math.exp(-rotationResponse * dt)));
  position.copy(state.position.lerp(position, 1 - Math.exp(-response * dt)));
  return keepAboveTerrain(vehicle, position);
}
