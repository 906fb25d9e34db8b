import type { BodyAction } from './driveBody.ts';
import type { ActionValues } from './inputProfiles.ts';
import type { Vector } from './movementController.ts';

/** −1 to 1. */
export const INTENT_AXES = ['moveX', 'moveY', 'lean'] as const;
/** Held for as long as they are true. */
export const INTENT_BUTTONS = [
  ...(['sprint', 'crouch', 'prone', 'aim', 'useTool'] as const),
  ...(['up', 'down', 'fire', 'fire2'] as const),
] as const;

type Axes = { readonly [Name in (typeof INTENT_AXES)[number]]?: number };
type Buttons = { readonly [Name in Exclude<(typeof INTENT_BUTTONS)[number], 'aim'>]?: boolean };

/** What a participant wants of a body, as it crosses the network. What is missing stays as it was. */
export interface Intent extends Axes, Buttons {
  /** Aims down the sights; in a vehicle, the point where its guns meet. */
  readonly aim?: boolean | Vector;
  /** All actions of the input profile, those of packages too. */
  readonly controlActions?: ActionValues;
  /** Radians; aboard a boat as seen from its bow. */
  readonly yaw?: number;
  readonly pitch?: number;
  /** The camera that shots follow. */
  readonly firingView?: string;
  /** Metres that the drawn eye is above the real one. */
  readonly cameraEyeOffset?: number;
  /** What is under the crosshair; null for nothing. */
  readonly cameraAim?: Vector | null;
  /** The number of a quick key, from 1 on. */
  readonly slot?: number;
  /** −1 to 1: pulls or pushes what the tool holds. */
  readonly toolWheel?: number;
  /** Turns it, by how the mouse moved. */
  readonly toolRotate?: readonly [dx: number, dy: number];
  readonly actions?: readonly BodyAction[];
}
