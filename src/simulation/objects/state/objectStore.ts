import type { ObjectEventId } from '#content/definitions/objects/behaviorCatalog.ts';
import type { RuleContext } from './eventContext.ts';
import type { ChangeName, ChangeValues, ObjectChange } from './objectChange.ts';
import type { ObjectJoint, ObjectLink, ObjectRecord } from './objectRecord.ts';
import type { ObjectWorld } from './objectWorld.ts';

/** The state shared by the object system's modules, with its two outputs: rule dispatch and change events. */
export interface ObjectStore {
  readonly world: ObjectWorld;
  /** By id, in creation order. */
  readonly records: Map<number, ObjectRecord>;
  readonly links: Map<number, ObjectLink>;
  readonly joints: Map<number, ObjectJoint>;
  /** The objects whose bodies were awake in the last step. */
  readonly moving: Set<ObjectRecord>;
  readonly handles: WeakMap<object, ObjectRecord>;
  /** The next object, link and joint ids. Ids are never reused. */
  next: number;
  nextLink: number;
  nextJoint: number;
  /** Change events deferred until the transaction commits. */
  pendingEvents?: PendingChange[];
  /** The nesting depth and count of the change events being delivered. */
  readonly delivery: { depth: number; count: number };
  readonly behaviors: {
    /** Runs the object's rules for an event. */
    dispatch(record: ObjectRecord, event: ObjectEventId, context?: RuleContext): void;
    /** Drops an object's timers and queued events. */
    clear(record: ObjectRecord): void;
  };
  /** Calls `explode` now, or soon if many objects explode at once. */
  readonly explosions: { add(explode: () => void): void };
  /** Emits a change event. */
  event<Name extends ChangeName>(
    record: ObjectRecord,
    name: Name,
    value?: ChangeValues[Name],
    context?: RuleContext,
  ): void;
}

export interface PendingChange {
  readonly record: ObjectRecord;
  readonly change: ObjectChange;
}
