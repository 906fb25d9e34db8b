import type { V } from '#core/vector.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import type { ControlledWorld } from '#simulation/controls/vehicleSelection.ts';
import type { HasGuard, HasRays, HasTime } from '#simulation/world.ts';

/** What cameras need from the client's world. */
export interface CameraWorld extends ControlledWorld, HasGuard, HasRays, HasTime {
  readonly characters: readonly CharacterState[];
  /** The local player's character. */
  readonly player: CharacterState | undefined;
  /** Vertical field of view in degrees; defaults to 72. */
  readonly preferences?: { readonly fov?: number };
  /** Provides the smoothed, rendered eye position. */
  readonly view?: { eye(character: CharacterState, out: V): V };
  /** The highest surface that a character at height `fromY` could stand on. */
  groundHeight(x: number, z: number, fromY: number): number;
  /** What carries a body that comes down from the height `fromY`: the ground, or the top of an obstacle. */
  landingHeight(x: number, z: number, fromY: number): number;
  /** The water surface height; −Infinity where there is no water. */
  waveHeight(x: number, z: number): number;
  /** The first hit along a unit direction, or the end of the ray on a miss. */
  hitscan(
    origin: V,
    direction: V,
    range: number,
    shooter: CharacterState,
  ): { readonly point: V; readonly distance: number; readonly boat?: object | undefined };
}
