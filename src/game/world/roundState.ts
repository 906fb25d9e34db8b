import type { InventoryService } from '#simulation/inventory/service/inventoryService.ts';
import type { HasGuard } from '#simulation/world.ts';
import type { ModeRules } from './modeClass.ts';
import type { Participant } from './participant.ts';
import type { RoundResult } from './runningMode.ts';
import type { WorldMode } from './worldEvents.ts';
import type { WorldPackages } from './worldPackages.ts';

/** What a world knows of its round. All of it ends when the round is cleared. */
export interface RoundState extends HasGuard {
  /** Missing before the first round, and after one that could not begin. */
  mode: WorldMode | undefined;
  modeId: string | undefined;
  modeClass: ModeRules | undefined;
  inventoryService: InventoryService | undefined;
  /** Null as long as nothing is decided. */
  result: RoundResult | null;
  /** In the words of the mode: a side, or somebody with an `id`. */
  winner: unknown;
  /** Seconds until the decided round is over; −1 when nothing is decided. */
  endTimer: number;
  readonly participants: readonly Participant[];
  readonly packages?: WorldPackages | undefined;
}
