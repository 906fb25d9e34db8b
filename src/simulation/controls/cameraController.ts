// The form in which cameras are defined. Only a window runs them; every world knows them, since shots and modes ask how
// they aim.
import type { PlainRecord } from '#core/plainData.ts';
import type { Vector } from './movementController.ts';

export type Rotation = readonly [x: number, y: number, z: number, w: number];

/**
 * - `forward`: looks along the eyes, and so do shots
 * - `screen`: stands elsewhere; who aims turns to what is under the crosshair
 * - `none`: doesn't aim
 */
export type AimPolicy = 'forward' | 'screen' | 'none';

export interface FilmedActor {
  /** The feet. */
  readonly position: Vector;
  readonly eye: Vector;
  readonly eyeRotation: Rotation;
  readonly yaw: number;
  /** The yaw in the world, aboard a boat too. */
  readonly worldYaw: number;
  readonly pitch: number;
  /** 0 at the hip to 1 aimed. */
  readonly aim: number;
  readonly alive: boolean;
  readonly inVehicle: boolean;
}

/** What a camera can see in one call. Afterwards the context is void. */
export interface CameraContext {
  readonly actor: FilmedActor;
  /** What the actor left behind. */
  readonly corpse?: { readonly id: string; readonly position: Vector; readonly phase: string } | undefined;
  readonly actions: Readonly<Record<string, boolean | number>>;
  /** The eye as it is drawn, without the jolts of stairs. */
  readonly eye: Vector;
  /** Degrees. */
  readonly fov: number;
  groundHeight(x: number, z: number, y: number): number;
  /** The first fixed thing along a ray, in metres. */
  ray(origin: Vector, direction: Vector, range: number): { readonly distance: number } | undefined;
  /** The living near the eye. */
  subjects(
    radius?: number,
  ): readonly { readonly id: number; readonly position: Vector; readonly player: boolean }[];
  /** The view of the vehicle's own camera. */
  vehiclePose(): { readonly position: Vector; readonly rotation: Rotation };
}

export interface CameraPose {
  readonly position: Vector;
  /** Looks along −Z. */
  readonly rotation?: Rotation;
  /** Looks there instead. */
  readonly target?: Vector;
  readonly projection?: 'perspective' | 'orthographic';
  /** Degrees, from top to bottom. */
  readonly fov?: number;
  /** Metres from top to bottom, without perspective. */
  readonly span?: number;
  /** Shows the actor's body. */
  readonly body?: boolean;
  /** Shows the item in the first person's hands. */
  readonly hands?: boolean;
  /** Metres from the camera at which aiming begins. */
  readonly aimSkip?: number;
}

export interface PointerMove {
  readonly dx: number;
  readonly dy: number;
  readonly sensitivity: number;
}

export interface CameraController<State extends PlainRecord = PlainRecord> {
  readonly apiVersion: 1;
  readonly label?: string;
  readonly aim: AimPolicy;
  /** Stays while the player is in a vehicle. */
  readonly vehicles?: boolean;
  /** Stays while the player is dead. */
  readonly dead?: boolean;
  /** The camera that takes over while the player looks through a scope. */
  readonly scopeView?: string;
  readonly settings?: PlainRecord;
  create?(): State;
  activate?(context: CameraContext, state: State): void;
  /** May answer a new facing for the actor. */
  look?(
    context: CameraContext,
    state: State,
    pointer: PointerMove,
  ): { readonly yaw: number; readonly pitch: number } | undefined;
  update(context: CameraContext, state: State, dt: number): CameraPose;
  dispose?(context: CameraContext, state: State): void;
}
