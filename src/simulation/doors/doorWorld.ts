import type { Object3D } from '#scene/three.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import type {
  Actor,
  HasEvents,
  HasMap,
  HasMode,
  HasPeople,
  HasRays,
  HasReplication,
  HasScene,
  HasVehicles,
  MayBeRemote,
} from '../world.ts';
import type { DoorDefinition, DoorRecord, DoorSnapshot } from './doorRecord.ts';

export type DoorAction = 'open' | 'close';

/** Why a door's change is told. */
export type DoorReason = 'request' | 'lock' | 'blocked' | 'unblocked' | 'settled';

export interface DoorEvents {
  doorChanged: { readonly door: DoorSnapshot; readonly reason: DoorReason };
}

export interface DoorHooks {
  /** Whether somebody may open or close a door. Without an answer, locked doors can't be opened. */
  canUseDoor(character: Actor, door: DoorSnapshot, action: DoorAction): boolean | undefined;
  onDoorChanged(door: DoorSnapshot, reason: DoorReason): void;
}

/** The shape of a loose prop, in metres. */
export interface PropShape {
  readonly radius?: number;
  readonly size?: readonly number[];
}

export interface DoorPhysics {
  /** Gives the door a body, or moves the one it has to where the leaf stands. */
  syncDoor(door: DoorRecord): void;
  removeDoor(door: DoorRecord): void;
  /** The loose props, any of which may stop a leaf. */
  readonly props: readonly {
    readonly def: PropShape;
    readonly body: { translation(): { x: number; y: number; z: number } };
  }[];
  halfHeight(def: PropShape): number;
}

export interface ObjectModels {
  has(id: string): boolean;
}

export interface DoorVisuals {
  door(def: DoorDefinition, map: BuiltMap, models: ObjectModels): Object3D;
}

/** What the doors ask of their world. */
export interface DoorWorld
  extends HasMap,
    HasPeople,
    HasVehicles,
    HasRays,
    HasEvents<DoorEvents>,
    HasMode<DoorHooks>,
    HasReplication,
    HasScene<DoorVisuals>,
    MayBeRemote {
  /** Missing where physics did not start. */
  readonly physics?: DoorPhysics;
  readonly objectModels: ObjectModels;
}
