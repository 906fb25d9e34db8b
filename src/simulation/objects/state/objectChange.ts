import type { DamageSource } from '#content/definitions/objects/objectDefinition.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { Actor } from '../../world.ts';
import type { ObjectHandle } from './objectRecord.ts';

/** The object change events and their values. */
export interface ChangeValues {
  created: undefined;
  moved: undefined;
  frozen: undefined;
  modelChanged: undefined;
  removed: undefined;
  released: undefined;
  /** Health points. */
  damaged: number;
  destroyed: undefined;
  impact: { readonly force: number };
  /** The new powered state. */
  changed: boolean;
  /** The name of the timer. */
  timerStarted: string;
  timerCancelled: string;
  exploded: undefined;
}
export type ChangeName = keyof ChangeValues;

/** The cause of damage or contact. */
export interface ChangeContext {
  readonly source: DamageSource;
  /** The network id of the instigator. */
  readonly instigatorId: number | null;
  readonly position?: Vector3Tuple;
  /** Newtons. */
  readonly force?: number;
}

export type ObjectChange = {
  [Name in ChangeName]: {
    readonly object: ObjectHandle;
    readonly event: Name;
    readonly value?: ChangeValues[Name];
    readonly context?: ChangeContext;
  };
}[ChangeName];

/** The object system's events on the world's event bus. */
export interface ObjectEvents {
  /** `event` says what happened to the object, and `value` is its new value. */
  objectChanged: ObjectChange;
  /** Somebody used an object with the interact key. */
  objectUsed: { readonly object: ObjectHandle; readonly character: Actor };
}
