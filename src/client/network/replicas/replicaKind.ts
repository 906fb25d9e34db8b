// A replica is this machine's counterpart of an entity that the server replicates. It is drawn, and never simulated.
import type { PackageManager } from '#game/packages/packageManager.ts';
import type { World } from '#game/world/world.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { MovementPrediction } from '../movementPrediction.ts';
import type { PropMeshes } from './propMeshes.ts';

export type ReplicaWorld = World & { readonly packages: PackageManager; readonly view?: { reset(): void } };

/** What the kinds need from the remote session. */
export interface ReplicaHost {
  readonly world: ReplicaWorld;
  readonly prediction: Pick<MovementPrediction, 'places' | 'correction' | 'isCarried'>;
  readonly propMeshes: PropMeshes;
  /** Whether the server has yet to apply the player's latest switch of items. */
  readonly isSwitching: boolean;
  /** The vehicle or boat that the player sits in. */
  readonly ownCraft: Vehicle | Boat | undefined;
  /** The latest rules of the round. */
  match: object | undefined;
  /** The local clock in milliseconds. */
  now(): number;
  /** The entity of the replica with that network id. */
  entity(id: unknown): object | undefined;
}

export interface Replica<Entity extends object = object> {
  entity: Entity;
  /** Set on the player's own character. */
  mine?: boolean;
}

/** How one replicated type is shown. `Fields` is what an honest server sends; the session guards every call. */
export interface ReplicaKind<Fields = Readonly<Record<string, unknown>>, Made extends Replica = Replica> {
  /** Set for projectiles, which aren't shown before the interpolated time of their launch. */
  readonly flies?: true;
  /** Set for what an explosion may remove: it stays until the interpolated time gets there. */
  readonly explodes?: true;
  /** Set for craft, and for what they carry and push. */
  readonly isMovable?: true;
  /** Returns undefined if the record can't be shown. */
  create(
    host: ReplicaHost,
    record: { readonly id: number; readonly type: string; readonly fields: Fields },
  ): Made | undefined;
  /** Applies discrete changes. `changed` names the fields that differ from the previous snapshot. */
  apply?(host: ReplicaHost, replica: Made, fields: Fields, changed: ReadonlySet<keyof Fields>): void;
  /** Interpolates between two snapshots; `b` is undefined if there is no later one. */
  blend?(host: ReplicaHost, replica: Made, a: Fields, b: Fields | undefined, t: number): void;
  /** Runs every frame, after `blend`. */
  frame?(host: ReplicaHost, replica: Made, dt: number): void;
  remove?(host: ReplicaHost, replica: Made): void;
}
