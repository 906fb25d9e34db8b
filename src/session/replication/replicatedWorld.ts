import type { Guard } from '#core/guard.ts';

/** What replication needs from its world. */
export interface ReplicatedWorld {
  /** Number of simulation steps so far. */
  readonly tick: number;
  /** Simulation time in seconds. */
  readonly time: number;
  /** A disposed world can't be snapshotted. */
  readonly disposed: boolean;
  readonly guard: Guard;
  /** Set while it shows a server's round. */
  readonly remote?: object | undefined;
  /** Whether the character is in the world. */
  hasCharacter(character: object | undefined): boolean;
}
