import type { Guard } from '#core/guard.ts';
import type { PlainValue } from '#core/plainData.ts';
import type { EntityView } from './entityView.ts';
import type { StateType } from './stateType.ts';

/** What replication needs from its world. */
export interface ReplicatedWorld {
  /** Number of simulation steps so far. */
  readonly tick: number;
  /** Simulation time in seconds. */
  readonly time: number;
  /** A disposed world can't be snapshotted. */
  readonly disposed: boolean;
  readonly guard: Guard;
  /** Whether the character is in the world. */
  hasCharacter(character: object | undefined): boolean;
}

/** The last value read of a field. */
export interface Reading {
  /** The value itself, if it is frozen. */
  readonly frozen: unknown;
  readonly copy: PlainValue;
}

export interface TrackedEntity {
  readonly id: number;
  readonly type: StateType;
  readonly entity: object;
  /** The views produced for it in the latest frame. */
  views: readonly EntityView[];
  /** By field index. */
  readonly readings: (Reading | undefined)[];
  /** The last `reconcile` pass that found it in its source list. */
  pass: number;
}
