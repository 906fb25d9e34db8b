import type { Guard } from '#core/guard.ts';
import type { PlainValue } from '#core/plainData.ts';
import type { Sight } from './sight.ts';
import type { StateType } from './stateType.ts';

/** What the replication asks of its world. */
export interface ReplicatedWorld {
  /** Steps taken. */
  readonly tick: number;
  /** Simulated seconds. */
  readonly time: number;
  /** Retired: nobody is told anything any more. */
  readonly disposed?: boolean;
  readonly guard: Guard;
  /** Whether the character is in the world. */
  hasCharacter(character: object | undefined): boolean;
}

export interface TrackedEntity {
  readonly id: number;
  readonly type: StateType;
  readonly entity: object;
  /** What recipients saw of it last. */
  sights: readonly Sight[];
  /** By field, the last value that was frozen, and its copy. */
  readonly constants: ({ readonly value: unknown; readonly copy: PlainValue } | undefined)[];
  /** When it was last found in its list. */
  pass: number;
}
