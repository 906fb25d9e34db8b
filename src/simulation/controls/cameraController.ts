// The camera controller API. Only clients run cameras, but every world registers them because shots and modes need
// their aim policy.
import type { PlainRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';

export type Rotation = readonly [x: number, y: number, z: number, w: number];

/**
 * - `forward`: the camera and shots follow the eye direction
 * - `screen`: the camera is offset; an aiming character turns to the point under the crosshair
 * - `none`: doesn't aim
 */
export type AimPolicy = 'forward' | 'screen' | 'none';

export interface CameraActor {
  /** The position of the feet. */
  readonly position: Vector3Tuple;
  /** The position of the eyes. */
  readonly eye: Vector3Tuple;
  readonly eyeRotation: Rotation;
  /** Radians; 0 looks along −Z. */
  readonly yaw: number;
  /** The yaw in world space, also aboard a boat. */
  readonly worldYaw: number;
  /** Radians. */
  readonly pitch: number;
  /** Blend from 0 (hip) to 1 (aiming down the sights). */
  readonly aim: number;
  readonly alive: boolean;
  readonly inVehicle: boolean;
}

/** What a camera can query during one callback. The context expires afterwards. */
export interface CameraContext {
  readonly actor: CameraActor;
  /** The actor's corpse. */
  readonly corpse?:
    | { readonly id: string; readonly position: Vector3Tuple; readonly phase: string }
    | undefined;
  /** The destroyed vehicle in which the actor died, also after its removal. */
  readonly wreck?: { readonly position: Vector3Tuple; readonly radius: number } | undefined;
  /** The player's keys: the values of their input profile's actions, or of their vehicle's. */
  readonly actions: Readonly<Record<string, boolean | number>>;
  /** The rendered eye position, smoothed over stairs. */
  readonly eye: Vector3Tuple;
  /** Degrees. */
  readonly fov: number;
  groundHeight(x: number, z: number, y: number): number;
  /**
   * Looks for something fixed, other than the terrain, within `range` metres. Returns `{ distance }`, or undefined if
   * there is nothing.
   */
  ray(
    origin: Vector3Tuple,
    direction: Vector3Tuple,
    range: number,
  ): { readonly distance: number } | undefined;
  /** Living characters near the eye. */
  subjects(
    radius?: number,
  ): readonly { readonly id: number; readonly position: Vector3Tuple; readonly player: boolean }[];
  /** The pose of the vehicle's own camera. */
  vehiclePose(): { readonly position: Vector3Tuple; readonly rotation: Rotation };
}

export interface CameraPose {
  /** Where the camera is. */
  readonly position: Vector3Tuple;
  /** Looks along −Z. */
  readonly rotation?: Rotation;
  /** A look-at point, as an alternative to `rotation`. */
  readonly target?: Vector3Tuple;
  /** Defaults to "perspective". */
  readonly projection?: 'perspective' | 'orthographic';
  /** Vertical field of view in degrees. */
  readonly fov?: number;
  /** Vertical extent of an orthographic view, in metres. */
  readonly span?: number;
  /** Shows the actor's body. */
  readonly body?: boolean;
  /** Shows the first-person viewmodel. */
  readonly hands?: boolean;
  /** Metres from the camera at which the aim ray starts. */
  readonly aimSkip?: number;
}

interface PointerMove {
  readonly dx: number;
  readonly dy: number;
  readonly sensitivity: number;
}

export interface CameraController<State extends PlainRecord = PlainRecord> {
  readonly apiVersion: 1;
  readonly label?: string;
  /** Where shots go: "forward" along the eyes, "screen" to the point under the crosshair, "none" for a camera without aim. */
  readonly aim: AimPolicy;
  /** Stays active while the player is in a vehicle. */
  readonly vehicles?: boolean;
  /** Stays active while the player is dead. */
  readonly dead?: boolean;
  /** The camera that takes over while the player looks through a scope. */
  readonly scopeView?: string;
  /** Data that a derived camera can change. */
  readonly settings?: PlainRecord;
  /** Returns the initial state. */
  create?(): State;
  /** Called when the camera is chosen. */
  activate?(context: CameraContext, state: State): void;
  /** May return new view angles for the actor. */
  look?(
    context: CameraContext,
    state: State,
    pointer: PointerMove,
  ): { readonly yaw: number; readonly pitch: number } | undefined;
  /** Returns the pose of each frame. */
  update(context: CameraContext, state: State, dt: number): CameraPose;
  /** Called when another camera is chosen. */
  dispose?(context: CameraContext, state: State): void;
}
