import { V } from '#core/vector.ts';
import { type PerspectiveCamera, Quaternion } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { MovementState } from '#simulation/characters/characterState.ts';
import type { Segment } from './script.ts';

/** What one step and its drawn frame left behind. */
export interface Frame {
  /** The step's length in seconds. */
  readonly dt: number;
  readonly state: MovementState;
  /** The feet, the vehicle or the corpse; the wreck that burned it, if there is none. */
  readonly pos: V;
  readonly height: number;
  readonly yaw: number;
  /** The vertical part of the vehicle's up direction; 1 on foot. */
  readonly upright: number;
  readonly camera: V;
  readonly rotation: Quaternion;
  /** The id of the camera that drew the frame. */
  readonly view: string;
  readonly segment: Segment;
}

export const isAboard = ({ state }: Frame): boolean =>
  state === 'vehicle' || state === 'seat' || state === 'deck';

const up = new V();

export const frameOf = (
  { state, pos, corpse, bodyHeight, yaw, vehicle, diedIn }: Character,
  { position, quaternion }: PerspectiveCamera,
  view: string,
  segment: Segment,
  dt: number,
): Frame => ({
  dt,
  state,
  pos: new V().copy(vehicle?.pos ?? (corpse?.removed ? diedIn?.pos : corpse?.position) ?? pos),
  height: bodyHeight,
  yaw,
  upright: vehicle ? up.set(0, 1, 0).applyQuaternion(vehicle.group.quaternion).y : 1,
  camera: new V().copy(position),
  rotation: new Quaternion().copy(quaternion),
  view,
  segment,
});
