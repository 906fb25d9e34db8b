import type { ObjectDefinition } from '#content/definitions/objectDefinition.ts';
import type { SignalInput } from '#content/definitions/signals.ts';
import type { JointSettings } from '#content/documents/assembly.ts';
import type { Triple } from '#content/documents/mapDocument.ts';
import type { Object3D } from '#scene/three.ts';
import type { DoorRecord, Square } from '../doors/doorRecord.ts';
import type { Solid } from '../map/mapRecord.ts';
import type { ImpulseJoint, RigidBody } from '../physics/engine.ts';
import type { RuleContext } from './eventContext.ts';

/** The only way to name an object from outside. It counts by identity: a copy of it names nothing. */
export interface ObjectHandle {
  readonly id: number;
}

/** What is drawn of an object. */
export interface ObjectVisual extends Object3D {
  /** The light of a lamp, shown while the object is powered. */
  objectLight?: Object3D;
}

/** A named timer, in seconds of the world's time. */
export interface ObjectTimer {
  readonly endsAt: number;
  /** Why it was started. */
  readonly context: RuleContext;
}

/** Why a rule stopped. */
export interface RuleFailure {
  readonly rule: string;
  readonly ok?: false;
  readonly action?: string;
  readonly reason: string;
}

/** One placed object of a world. */
export interface ObjectRecord {
  readonly id: number;
  readonly handle: ObjectHandle;
  /** Its own copy, which changes when its model is replaced. */
  definition: ObjectDefinition;
  renderScale: Triple;
  /** 0xRRGGBB, multiplied into its colours. */
  renderTint: number | null;
  /** The participant who placed it. */
  readonly owner: string | number | null;
  /** The centre of its box; of a door, where the shut leaf stands. */
  readonly position: Triple;
  /** Radians about X, Y and Z, in this order. */
  readonly rotation: Triple;
  /** Its powered state. */
  on: boolean;
  /** Set by the last pulse. */
  active?: boolean;
  health: number | null;
  damageable: boolean;
  /** Broken loose from its mounting. */
  released: boolean;
  exploded: boolean;
  zeroHealthEmitted: boolean;
  removed: boolean;
  readonly timers: Map<string, ObjectTimer>;
  lastError?: RuleFailure;
  /** Its links to others, in the order in which they were made. */
  readonly outputs: Set<ObjectLink>;

  body?: RigidBody;
  /** While it is a working door. */
  door?: DoorRecord;
  node?: ObjectVisual;
  /** While it stands in the map's index of solids. */
  indexed?: { readonly solid: Solid; readonly bounds: Square };
}

/** Passes on what happens to an object, to another object or to a door. */
export type ObjectLink =
  | { readonly from: ObjectRecord; readonly to: ObjectRecord; readonly input: SignalInput }
  | { readonly from: ObjectRecord; readonly door: string };

export interface ObjectJoint extends JointSettings {
  readonly joint: ImpulseJoint;
  readonly from: ObjectRecord;
  readonly to: ObjectRecord;
}

/** What modes, packages and players on other machines see of an object. */
export interface ObjectSnapshot {
  readonly id: number;
  readonly owner: string | number | null;
  readonly definition: ObjectDefinition;
  readonly position: Triple;
  readonly rotation: Triple;
  readonly renderScale: Triple;
  readonly renderTint: number | null;
  readonly on: boolean;
  readonly active: boolean;
  readonly health: number | null;
  /** Whether damage can still cost it health. */
  readonly damageable: boolean;
  readonly released: boolean;
  readonly exploded: boolean;
  readonly timers: readonly { readonly name: string; readonly endsAt: number }[];
  readonly lastError?: RuleFailure;
  /** The id of the door that it is. */
  readonly door?: string;
  /** Whether it stays where it is. */
  readonly frozen: boolean;
}
