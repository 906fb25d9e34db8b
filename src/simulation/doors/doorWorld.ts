import type { Vector3Like } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import type {
  Actor,
  HasCharacters,
  HasEvents,
  HasMap,
  HasMode,
  HasRays,
  HasRemote,
  HasReplication,
  HasScene,
  HasVehicles,
} from '../world.ts';
import type { DoorDefinition, DoorRecord, DoorSnapshot } from './doorRecord.ts';

export type DoorAction = 'open' | 'close';

/** The reason given with a `doorChanged` event. */
export type DoorReason = 'request' | 'lock' | 'blocked' | 'unblocked' | 'settled';

export interface DoorEvents {
  /** A door began to move, stopped, or was locked or unlocked. */
  doorChanged: { readonly door: DoorSnapshot; readonly reason: DoorReason };
}

export interface DoorHooks {
  /** Whether a character may open or close a door. On `undefined` the default applies: locked doors don't open. */
  canUseDoor(character: Actor, door: DoorSnapshot, action: DoorAction): boolean | undefined;
  onDoorChanged(door: DoorSnapshot, reason: DoorReason): void;
}

/** The shape of a dynamic prop, in metres. */
export interface PropShape {
  readonly radius?: number;
  readonly size?: readonly number[];
}

interface DoorPhysics {
  /** Creates the door's rigid body, or moves it to the leaf's pose. */
  syncDoor(door: DoorRecord): void;
  removeDoor(door: DoorRecord): void;
  /** The dynamic props, which can obstruct a leaf. */
  readonly props: readonly {
    readonly def: PropShape;
    readonly body: { translation(): Vector3Like };
  }[];
  halfHeight(def: PropShape): number;
}

export interface ObjectModels {
  has(id: string): boolean;
}

export interface DoorVisuals {
  door(def: DoorDefinition, map: BuiltMap, models: ObjectModels): Object3D;
}

/** What the door system needs from its world. */
export interface DoorWorld
  extends HasMap,
    HasCharacters,
    HasVehicles,
    HasRays,
    HasEvents<DoorEvents>,
    HasMode<DoorHooks>,
    HasReplication,
    HasScene<DoorVisuals>,
    HasRemote {
  /** Undefined if physics failed to start. */
  readonly physics?: DoorPhysics;
  readonly objectModels: ObjectModels;
}
