import type { FootActionId, VehicleActionId } from '#content/definitions/input/builtinInputs.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { ActionValues } from './inputProfiles.ts';

/** −1 to 1. */
export const INTENT_AXES = ['moveX', 'moveY', 'lean'] as const;
/** Held while true. */
export const INTENT_BUTTONS = [
  ...(['sprint', 'crouch', 'prone', 'aim', 'useTool'] as const),
  ...(['up', 'down', 'fire', 'fire2'] as const),
] as const;

type Axis = (typeof INTENT_AXES)[number];
type Button = (typeof INTENT_BUTTONS)[number];
/** A control whose value counts for as long as it is held. */
export type HeldControl = Axis | Button;
type Axes = { readonly [Name in Axis]?: number };
type Buttons = { readonly [Name in Exclude<Button, 'aim'>]?: boolean };

/** These keys move what the gravity tool holds; `toolWheel` and `toolRotate` carry them. */
type ToolControl = 'toolRotate' | 'toolNear' | 'toolFar';
/** The keys that act once when they are pressed, on foot and in a vehicle: all others of the built-in profiles. */
export type FootKeyAction = Exclude<FootActionId, HeldControl | ToolControl>;
export type VehicleKeyAction = Exclude<VehicleActionId, HeldControl>;
/** A one-shot action, as opposed to a held control. "attack" has no key: a controller derives it from "fire". */
export type BodyAction = FootKeyAction | VehicleKeyAction | 'attack';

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
