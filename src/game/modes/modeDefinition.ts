import type { DeathSettings } from '#content/stock/death.ts';
// What a mode says of itself and of the answers it gives, in the words of the systems that ask.
import type { V } from '#core/vector.ts';
import type { CommunicationSettings } from '#session/chat/communicationSettings.ts';
import type { RoundOptions } from '../world/runningMode.ts';

/** What a round is started with. A mode may read more from it. */
export interface ModeOptions extends RoundOptions {
  /** What the host chose, by the ids of the mode's fields. */
  readonly settings?: Readonly<Record<string, unknown>>;
  readonly playerPreferences?: Readonly<Record<string, unknown>>;
  /** The model of whoever sits at this machine. */
  readonly playerModel?: string;
  readonly death?: Partial<DeathSettings>;
  readonly communication?: Partial<CommunicationSettings>;
}

export interface DeathContext {
  readonly vehicleDestroyed?: boolean;
  readonly vehicleType?: string;
  readonly position?: readonly [x: number, y: number, z: number];
}

/** Whether a dead body stays, whether others may search it, and where it lies. */
export interface DeathOutcome {
  readonly corpse?: boolean;
  readonly loot?: boolean;
  readonly position?: readonly [x: number, y: number, z: number];
}

export interface TeamScore {
  readonly id: string;
  readonly kills: number;
}

/** What everybody is told of the round. */
export interface MatchState {
  /** Seconds; null when nothing runs out. */
  readonly remaining: number | null;
  readonly teams: readonly TeamScore[];
}

export interface EndScreen {
  readonly title: string;
  readonly text: string;
}

export interface SpawnOptions {
  readonly team?: string;
  /** 0xRRGGBB. */
  readonly shirt?: number;
}

export type Spot = Pick<V, 'x' | 'y' | 'z'>;
