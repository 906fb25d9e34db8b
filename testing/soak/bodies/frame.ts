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
  /** The feet, or the corpse. */
  readonly pos: V;
  readonly height: number;
  readonly yaw: number;
  readonly camera: V;
  readonly rotation: Quaternion;
  /** The id of the camera that drew the frame. */
  readonly view: string;
  readonly segment: Segment;
}

export const frameOf = (
  { state, pos, corpse, bodyHeight, yaw }: Character,
  { position, quaternion }: PerspectiveCamera,
  view: string,
  segment: Segment,
  dt: number,
): Frame => ({
  dt,
  state,
  pos: new V().copy(corpse?.position ?? pos),
  height: bodyHeight,
  yaw,
  camera: new V().copy(position),
  rotation: new Quaternion().copy(quaternion),
  view,
  segment,
});
