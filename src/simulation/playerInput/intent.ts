import type { Vector3Tuple } from '#core/vector.ts';
import type { BodyAction } from './characterActions.ts';
import type { ActionValues } from './inputProfiles.ts';

/** −1 to 1. */
export const INTENT_AXES = ['moveX', 'moveY', 'lean'] as const;
/** Held while true. */
export const INTENT_BUTTONS = [
  ...(['sprint', 'crouch', 'prone', 'aim', 'useTool'] as const),
  ...(['up', 'down', 'fire', 'fire2'] as const),
] as const;

type Axes = { readonly [Name in (typeof INTENT_AXES)[number]]?: number };
type Buttons = { readonly [Name in Exclude<(typeof INTENT_BUTTONS)[number], 'aim'>]?: boolean };

/** A participant's input as sent over the network. Omitted fields keep their previous value. */
export interface Intent extends Axes, Buttons {
  /** Aims down the sights; in a vehicle, the convergence point of its guns. */
  readonly aim?: boolean | Vector3Tuple;
  /** The values of all input profile actions, including those from packages. */
  readonly controlActions?: ActionValues;
  /** Radians; relative to the boat's heading when aboard. */
  readonly yaw?: number;
  readonly pitch?: number;
  /** The id of the camera used for aiming. */
  readonly firingView?: string;
  /** Metres from the simulated eye up to the rendered one. */
  readonly cameraEyeOffset?: number;
  /** The point under the crosshair, or null for none. */
  readonly cameraAim?: Vector3Tuple | null;
  /** A 1-based quick key number. */
  readonly slot?: number;
  /** −1 to 1: pulls or pushes the object held by the tool. */
  readonly toolWheel?: number;
  /** Mouse delta that rotates the object held by the tool. */
  readonly toolRotate?: readonly [dx: number, dy: number];
  readonly actions?: readonly BodyAction[];
}
