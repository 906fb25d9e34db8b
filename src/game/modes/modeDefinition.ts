import type { Spot } from '#game/services/spot.ts';
import type { RoundOptions } from '#game/world/rounds/runningMode.ts';
// Option and return types of the mode hooks.
import type { CommunicationSettings } from '#session/chat/communicationSettings.ts';

/** A round's start options. A mode may read additional keys. */
export interface ModeOptions extends RoundOptions {
  /** The host's choices, by session field id. */
  readonly settings?: Readonly<Record<string, unknown>>;
  readonly playerPreferences?: Readonly<Record<string, unknown>>;
  /** The local player's character model. */
  readonly playerModel?: string;
  readonly communication?: Partial<CommunicationSettings>;
}

interface TeamScore {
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

export type { Spot };
