import type { PlainRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { CharacterInput } from './characterInput.ts';

/** A snapshot of the character, taken when read. */
interface MovingActor {
  /** The position of the feet. */
  readonly position: Vector3Tuple;
  /** m/s in the air. Walking doesn't count. */
  readonly velocity: Vector3Tuple;
  /** Such as "ground", "air" or "swim". */
  readonly state: string;
  /** Radians; 0 looks along −Z. */
  readonly yaw: number;
  /** Radians. */
  readonly pitch: number;
  /** Metres. */
  readonly radius: number;
  /** Metres, in the current stance. */
  readonly height: number;
  /** m/s. */
  readonly walkSpeed: number;
  /** Metres. */
  readonly stepUp: number;
}

/** The API available to a movement controller during one callback. The context expires afterwards. */
export interface MovementContext {
  /** Seconds; 0 in `jump`. */
  readonly dt: number;
  readonly actor: MovingActor;
  /** What the player or NPC asks for. */
  readonly input: Readonly<CharacterInput>;
  /** The controller's mutable persistent state: plain data of at most 4096 JSON characters. */
  readonly memory: PlainRecord;
  /** The default walking step. Only one call to `ground` or `air` is allowed per callback. */
  ground(): void;
  /** The default airborne step. */
  air(): void;
  /** Sets whether the character is on the ground or in the air. */
  motion(state: 'ground' | 'air'): void;
  /** The default jump. Returns whether it happened. */
  standardJump(): boolean;
  /** Launches the character upward at `speed` m/s. Returns whether it could. */
  launch(speed: number): boolean;
  /** Sets the velocity in the air, in m/s. */
  velocity(value: Vector3Tuple): void;
  /** Moves the character by metres. */
  move(delta: Vector3Tuple, options?: { readonly collision?: boolean }): void;
  /** Turns the character; radians, 0 looks along −Z. */
  face(yaw: number): void;
  /**
   * The highest ground that can be stepped onto from `fromY`, by default the feet, or the top of an obstacle below that
   * height.
   */
  groundHeight(x: number, z: number, fromY?: number): number;
  /**
   * Looks for something fixed, other than the terrain, within `range` metres. Returns `{ distance }`, or undefined if
   * there is nothing.
   */
  ray(
    origin: Vector3Tuple,
    direction: Vector3Tuple,
    range: number,
  ): { readonly distance: number } | undefined;
}

/** Defines how a character moves on foot. */
export interface MovementController {
  readonly apiVersion: 1;
  readonly label?: string;
  /**
   * Moves the character by one simulation step. On a server, the player's own window runs it too, ahead of the server,
   * and repeats steps. The mode's services throw there, and the world's time is behind. So keep all state in `memory`,
   * and measure time with `dt`.
   */
  step(context: MovementContext): void;
  /**
   * Returns whether a jump happened. If it returns undefined, leaving the ground counts as a jump. Without this function,
   * nobody jumps.
   */
  jump?(context: MovementContext): boolean | undefined;
}
