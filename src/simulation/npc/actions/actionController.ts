import type { Guard } from '#core/guard.ts';
import type { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { Healing } from '../../combat/healing/healing.ts';
import type { TargetWorld } from '../tasks/targetScope.ts';

export interface ActionWorld extends TargetWorld {
  readonly time: number;
  readonly playing: boolean;
  readonly guard: Guard;
  readonly healing: Pick<Healing, 'canTreat'>;
  lineOfSight(from: V, to: V): boolean;
  groundHeight(x: number, z: number, fromY?: number): number;
  waveHeight(x: number, z: number): number;
}

export interface RouteOptions {
  /** The forward input; 1 by default. */
  readonly speed?: number;
  readonly sprint?: boolean;
  /** Metres that the goal may drift before the route is planned again. */
  readonly repath?: number;
  /** The height of the goal. */
  readonly y?: number;
}

/** What actions need from the brain that operates a vehicle seat. */
interface SeatControls {
  dt: number;
  readonly navi?: { stop(): void } | undefined;
  driveTo(x: number, z: number): boolean;
  navigate(point: V, dt: number): boolean;
  pointOf(target: Character, out: V): V;
  look(point: V): void;
  dispose(): void;
}

/** What actions need from the AI controller that they act through. */
export interface ActionController {
  readonly c: Character;
  readonly world: ActionWorld;
  /** The length of the current step, in seconds. */
  readonly dt: number;
  readonly released: boolean;
  readonly target: Character | undefined;
  readonly navi: { readonly failed: boolean; stop(): void };
  vehicleGoal: object | undefined;
  vehicleBrain: SeatControls | undefined;
  /** Returning false pauses the NPC. */
  readonly enabled?: (() => unknown) | undefined;
  readonly policy?: { enabled?(): unknown } | undefined;
  leaveBehavior?(reason: string): void;
  targetAllowed(target: Character): boolean;
  ensureVehicleBrain(): SeatControls;
  runLegacy(dt: number): void;
  face(point: V): void;
  moveToward(x: number, z: number, options?: RouteOptions): boolean;
  fireAtVisibleTarget(dt?: number): boolean;
}
