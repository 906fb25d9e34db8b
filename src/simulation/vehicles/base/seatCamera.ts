// The third-person cameras of seats.
import { clamp, lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { MAX_WAVE_HEIGHT } from '#core/waves.ts';
import { Euler, Matrix4, Quaternion } from '#scene/three.ts';
import { waterSurface } from '../../map/waterSurface.ts';
import type { VehicleState } from './vehicleState.ts';

/** A smoothed camera pose, and the world time of its last update. */
export interface CameraState {
  time: number;
  readonly position: V;
  readonly rotation: Quaternion;
}

/** Metres above the terrain, and above the water unless the vehicle is under it. */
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

function keepAboveSurface({ world: { map }, pos }: VehicleState, height: number, position: V): V {
  const { x, z } = position;
  const ground = map.heightAt(x, z);
  const water = Math.max(ground, waterSurface(map, x, z, MAX_WAVE_HEIGHT));
  // A vehicle that goes under water takes its camera along gradually.
  const afloat = clamp((pos.y + height - water) / MIN_HEIGHT, 0, 1);
  return position.setY(Math.max(position.y, lerp(ground, water, afloat) + MIN_HEIGHT));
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
  return keepAboveSurface(vehicle, height, position);
}

/** Follows the aircraft's nose, with a level horizon. */
export function chaseCamera(vehicle: VehicleState, index: number, position: V, rotation: Quaternion): V {
  const { dist, height } = vehicle.seats[index]?.def.camera ?? DEFAULT_CAMERA;
  position.copy(vehicle.pos).addScaledVector(vehicle.forward(target), -dist);
  position.y += height;
  keepAboveSurface(vehicle, height, position);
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
  const { camera } = vehicle.seats[index]?.def ?? {};
  const { response = 10, rotationResponse = 12 } = camera ?? {};
  const dt = Math.max(0, time - state.time);
  state.time = time;
  rotation.copy(state.rotation.slerp(rotation, 1 - Math.exp(-rotationResponse * dt)));
  position.copy(state.position.lerp(position, 1 - Math.exp(-response * dt)));
  return keepAboveSurface(vehicle, camera?.height ?? DEFAULT_CAMERA.height, position);
}
