import type { InventoryService } from '#simulation/inventory/service/inventoryService.ts';
import type { HasGuard } from '#simulation/world.ts';
import type { Participant } from '../participant.ts';
import type { WorldMode } from '../worldEvents.ts';
import type { WorldPackages } from '../worldPackages.ts';
import type { ModeRules } from './modeClass.ts';
import type { RoundResult } from './runningMode.ts';

/** A world's per-round state, reset when the round is cleared. */
export interface RoundState extends HasGuard {
  /** Undefined before the first round, and after one that failed to start. */
  mode: WorldMode | undefined;
  modeId: string | undefined;
  modeClass: ModeRules | undefined;
  inventoryService: InventoryService | undefined;
  /** Null while the round is undecided. */
  result: RoundResult | null;
  /** Defined by the mode: a team, or an entity with an `id`. */
  winner: unknown;
  /** Seconds until the decided round is over; −1 while undecided. */
  endTimer: number;
  readonly participants: readonly Participant[];
  readonly absent: Set<Participant>;
  /** The local player. */
  readonly viewer: Participant | undefined;
  readonly packages: WorldPackages;
}
