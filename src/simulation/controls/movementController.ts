import type { PlainRecord } from '#core/plainData.ts';
import type { CharacterInput } from '../characters/characterInput.ts';

export type Vector = readonly [x: number, y: number, z: number];

/** The character as it is at the moment of reading. */
export interface MovingActor {
  /** The feet. */
  readonly position: Vector;
  /** m/s. */
  readonly velocity: Vector;
  readonly state: string;
  readonly yaw: number;
  readonly pitch: number;
  /** Metres. */
  readonly radius: number;
  /** Metres, as it stands, crouches or lies. */
  readonly height: number;
  /** m/s. */
  readonly walkSpeed: number;
  /** Metres. */
  readonly stepUp: number;
}

/** Everything that a movement controller can see and do in one call. Afterwards the context is void. */
export interface MovementContext {
  /** Seconds; 0 in a jump. */
  readonly dt: number;
  readonly actor: MovingActor;
  readonly input: Readonly<CharacterInput>;
  /** The controller's own, to change as it likes: plain data of at most 4096 characters. */
  readonly memory: PlainRecord;
  /** The usual step of somebody on foot. One call of this or of `air` is allowed. */
  ground(): void;
  /** The usual step of somebody who jumps or falls. */
  air(): void;
  motion(state: 'ground' | 'air'): void;
  /** The usual jump; answers whether it happened. */
  standardJump(): boolean;
  /** Sends the character up at so many m/s; answers whether it could. */
  launch(speed: number): boolean;
  velocity(value: Vector): void;
  move(delta: Vector, options?: { readonly collision?: boolean }): void;
  face(yaw: number): void;
  /** The height that somebody at `fromY`, or at the feet, can step onto. */
  groundHeight(x: number, z: number, fromY?: number): number;
  /** The first fixed thing along a ray, in metres. */
  ray(origin: Vector, direction: Vector, range: number): { readonly distance: number } | undefined;
}

/** How a character on foot moves. */
export interface MovementController {
  readonly apiVersion: 1;
  readonly label?: string;
  step(context: MovementContext): void;
  /** Answers whether a jump happened; without an answer, leaving the ground counts as one. */
  jump?(context: MovementContext): boolean | undefined;
}
