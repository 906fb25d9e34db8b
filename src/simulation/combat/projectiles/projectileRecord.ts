import type { ThrowableDefinition } from '#content/stock/items/itemDefinition.ts';
import type { V } from '#core/vector.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import type { RigidBody } from '../../physics/engine.ts';
import type { SmokeField } from '../../smoke/smokeField.ts';
import type { FlightRecord } from './flightSystem.ts';
import type { FlightPhysics, FlightWorld } from './flightWorld.ts';

export interface ProjectileRecord extends FlightRecord {
  readonly owner: CharacterState;
  /** The boat that it was thrown from. */
  readonly ownerBoat: object | undefined;
  /** Damage of a rock's hit. */
  readonly damage: number;
  /** Absent for a plain rock. */
  readonly def: ThrowableDefinition | undefined;
  /** Seconds left; 0 for rocks. */
  fuse: number;
  /** A grenade's rigid body, when physics runs. */
  body: RigidBody | undefined;
}

interface GrenadePhysics extends FlightPhysics {
  readonly ready: boolean;
  addGrenade(record: object, pos: V, vel: V, def: ThrowableDefinition): RigidBody;
  removeGrenade(record: object): void;
}

export interface ProjectileWorld extends FlightWorld {
  readonly smoke: Pick<SmokeField, 'add' | 'remove'>;
  readonly physics?: GrenadePhysics | undefined;
  groundHeight(x: number, z: number, fromY: number): number;
  landingHeight(x: number, z: number, fromY: number, topReach?: number): number;
}
