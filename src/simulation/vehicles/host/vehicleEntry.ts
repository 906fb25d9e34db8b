import type { V, Vector3Tuple } from '#core/vector.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import type { CharacterInput } from '../../controls/characterInput.ts';
import type { RigidBody } from '../../physics/engine.ts';
import type { PhysicsState } from '../../physics/physicsState.ts';
import type { Vehicle } from '../base/vehicle.ts';
import type { Boat } from '../boat/boat.ts';
import type { BodyState } from './bodyState.ts';
import type { WheelSet } from './wheelSet.ts';

/** A vehicle or boat with its rigid body. */
export interface VehicleEntry {
  readonly entity: Vehicle | Boat;
  readonly body: RigidBody;
  readonly state: BodyState;
  readonly boat: boolean;
  /** Kilograms, and the moments of inertia about the body's axes in kg·m². */
  readonly mass: number;
  readonly inertia: Vector3Tuple;
  readonly wheels: WheelSet | undefined;
  /** The driver and its input, as of the last world step. */
  driver: CharacterState | undefined;
  controls: Readonly<Partial<CharacterInput>>;
  /** The id of the active controller. */
  controller: string | undefined;
  /** m/s, before the current physics step. */
  readonly previousVelocity: V;
  /** rad/s, at the same time. */
  readonly previousSpin: V;
  /** Seconds until the next crash counts. */
  impactCooldown: number;
  /** After the previous physics step. */
  readonly lastPosition: V;
  /** Whether it stands empty and asleep. */
  isParked: boolean;
  /** For how long it has stood still. */
  stillSeconds: number;
  /** Metres from each wheel's connection point down to the ground, as of parking. */
  parkedGround: readonly number[];
}

/** What the controller host needs from the owner of the entries. */
export interface EntryManager {
  readonly physics: Pick<PhysicsState, 'R' | 'rw'>;
  grounded(entry: VehicleEntry): boolean;
}
