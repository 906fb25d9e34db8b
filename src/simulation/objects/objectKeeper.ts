import type { ObjectEventId } from '#content/definitions/behaviorCatalog.ts';
import type { RuleContext } from './eventContext.ts';
import type { ChangeName, ChangeValues, ObjectChange } from './objectChange.ts';
import type { ObjectJoint, ObjectLink, ObjectRecord } from './objectRecord.ts';
import type { ObjectWorld } from './objectWorld.ts';

/** What the parts of the object system share: all that stands in the world, and the two ways to tell of it. */
export interface ObjectKeeper {
  readonly world: ObjectWorld;
  /** By id, in the order in which they were placed. */
  readonly records: Map<number, ObjectRecord>;
  readonly links: Map<number, ObjectLink>;
  readonly joints: Map<number, ObjectJoint>;
  /** Those whose bodies were awake in the last step. */
  readonly moving: Set<ObjectRecord>;
  readonly handles: WeakMap<object, ObjectRecord>;
  /** The ids of the next object, link and joint. They are never used twice. */
  next: number;
  nextLink: number;
  nextJoint: number;
  /** The changes that wait for a transaction to end. */
  pendingEvents?: PendingChange[];
  /** How deep the changes lie that are being told, and how many they are. */
  readonly telling: { depth: number; count: number };
  readonly behaviors: {
    /** Lets the object's rules answer an event. */
    dispatch(record: ObjectRecord, event: ObjectEventId, context?: RuleContext): void;
    /** Forgets the timers and the waiting events of an object. */
    clear(record: ObjectRecord): void;
  };
  /** Tells the world of a change. */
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
