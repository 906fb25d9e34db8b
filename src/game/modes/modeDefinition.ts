import type { DeathSettings } from '#content/stock/death.ts';
// Option and return types of the mode hooks.
import type { V } from '#core/vector.ts';
import type { CommunicationSettings } from '#session/chat/communicationSettings.ts';
import type { RoundOptions } from '../world/runningMode.ts';

/** A round's start options. A mode may read additional keys. */
export interface ModeOptions extends RoundOptions {
  /** The host's choices, by session field id. */
  readonly settings?: Readonly<Record<string, unknown>>;
  readonly playerPreferences?: Readonly<Record<string, unknown>>;
  /** The local player's character model. */
  readonly playerModel?: string;
  readonly death?: Partial<DeathSettings>;
  readonly communication?: Partial<CommunicationSettings>;
}

export interface DeathContext {
  readonly vehicleDestroyed?: boolean;
  readonly vehicleType?: string;
  readonly position?: readonly [x: number, y: number, z: number];
}

/** Whether a corpse remains, whether it can be looted, and its position. */
export interface DeathOutcome {
  readonly corpse?: boolean;
  readonly loot?: boolean;
  readonly position?: readonly [x: number, y: number, z: number];
}

export interface TeamScore {
  readonly id: string;
  readonly kills: number;
}

/** Match state that is replicated to all clients. */
export interface MatchState {
  /** Seconds; null without a time limit. */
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
