import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import type { SignalInput } from '#content/definitions/objects/signals.ts';
import type { JointSettings } from '#content/documents/assembly.ts';
import type { MutableVector3Tuple, Vector3Tuple } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { DoorRecord, GroundBounds } from '../../doors/doorRecord.ts';
import type { Platform, Solid } from '../../map/mapRecord.ts';
import type { ImpulseJoint, RigidBody } from '../../physics/engine.ts';
import type { RuleContext } from './eventContext.ts';

/** The only external reference to an object. Compared by identity: a copy is not a valid handle. */
export interface ObjectHandle {
  readonly id: number;
}

/** An object's scene node. */
export interface ObjectVisual extends Object3D {
  /** Visible while the object is powered: the light of a lamp, or what tells a switch's levers of it. */
  objectLight?: Object3D;
  /** Resolves once an installed model has loaded, or can't be. */
  ready?: Promise<void>;
}

/** A named timer, in seconds of world time. */
interface ObjectTimer {
  readonly endsAt: number;
  /** The context of the event that started it. */
  readonly context: RuleContext;
}

/** Why a rule failed. */
interface RuleFailure {
  readonly rule: string;
  readonly ok?: false;
  readonly action?: string;
  readonly reason: string;
}

/** One placed object of a world. */
export interface ObjectRecord {
  readonly id: number;
  readonly handle: ObjectHandle;
  /** A private copy, replaced when the model changes. */
  definition: ObjectDefinition;
  renderScale: Vector3Tuple;
  /** 0xRRGGBB, multiplied into its colours. */
  renderTint: number | null;
  /** The participant who placed it. */
  readonly owner: string | number | null;
  /** The centre of its box; for a door, of the closed leaf. */
  readonly position: MutableVector3Tuple;
  /** Radians about X, Y and Z, in this order. */
  readonly rotation: MutableVector3Tuple;
  /** Its powered state. */
  on: boolean;
  /** Set by the last pulse. */
  active?: boolean;
  health: number | null;
  damageable: boolean;
  /** Detached from its mounting. */
  released: boolean;
  exploded: boolean;
  zeroHealthEmitted: boolean;
  removed: boolean;
  readonly timers: Map<string, ObjectTimer>;
  lastError?: RuleFailure;
  /** Its outgoing links, in creation order. */
  readonly outputs: Set<ObjectLink>;

  body?: RigidBody;
  /** Set while it is a working door. */
  door?: DoorRecord;
  node?: ObjectVisual;
  /** Set while it is in the map's indexes. */
  indexed?: IndexedObject | undefined;
}

/** What a fixed object adds to the map. */
export interface IndexedObject {
  readonly solids: readonly Solid[];
  readonly platforms: readonly Platform[];
  readonly bounds: GroundBounds;
}

/** Carries an object's signals to another object or to a door. */
export type ObjectLink =
  | {
      readonly from: ObjectRecord;
      readonly to: ObjectRecord;
      readonly input: SignalInput;
      /** Sends "activate" when its source turns on, and "deactivate" when it turns off. */
      readonly followsPower?: boolean;
    }
  | { readonly from: ObjectRecord; readonly door: string };

/** Where an object is, on the server and on its clients. */
export type PlacedObject = Pick<ObjectSnapshot, 'id' | 'definition' | 'position' | 'rotation'>;

export interface ObjectJoint extends JointSettings {
  readonly joint: ImpulseJoint;
  readonly from: ObjectRecord;
  readonly to: ObjectRecord;
}

/** A copy of an object's state for modes, packages and replication. */
export interface ObjectSnapshot {
  readonly id: number;
  readonly owner: string | number | null;
  readonly definition: ObjectDefinition;
  readonly position: Vector3Tuple;
  readonly rotation: Vector3Tuple;
  readonly renderScale: Vector3Tuple;
  readonly renderTint: number | null;
  readonly on: boolean;
  readonly active: boolean;
  readonly health: number | null;
  /** Whether it can still take damage. */
  readonly damageable: boolean;
  readonly released: boolean;
  readonly exploded: boolean;
  readonly timers: readonly { readonly name: string; readonly endsAt: number }[];
  readonly lastError?: RuleFailure;
  /** The id of its door. */
  readonly door?: string;
  /** True unless it has a dynamic body. */
  readonly frozen: boolean;
}
