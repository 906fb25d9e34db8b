// The world's interface to its game mode.
import type { DeathSettings } from '#content/stock/death.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { FactionDefinition } from '../factions/factions.ts';
import type { Participant } from '../participant.ts';

export type RoundResult = 'win' | 'lose' | 'draw' | 'over';

/** The mode hooks of a round's lifecycle. */
export interface RoundHooks {
  /** Whether the day/night cycle runs, and the hour at which it starts. */
  readonly dayNight: boolean;
  readonly startHour: number;
  factions(): Readonly<Record<string, FactionDefinition>>;
  /** Sets up the round, after the current participants have been admitted. */
  setup(): void;
  /** Called for each new participant. */
  admit(participant: Participant): void;
  /** Spawns an admitted participant. */
  join(participant: Participant): void;
  /** Whether the mode keeps what is theirs, in case they come back. */
  onConnectionLost(participant: Participant, hasLeft: boolean): boolean;
  leave(participant: Participant): void;
  /** Plain HUD data for a viewer, or for a spectator (undefined). */
  status(viewer: Participant | undefined): Readonly<Record<string, unknown>>;
  /** Forces an NPC's target. Null: no target; undefined: any enemy it sees. */
  findTarget(character: Character): Character | null | undefined;
  command(participant: Participant, name: string, args: readonly unknown[]): unknown;
  dispose(): void;
}

/** A round's start options. A mode may read additional keys. */
export interface RoundOptions {
  /** A mode id or alias. */
  readonly mode?: string;
  /** Overrides the mode's death settings. */
  readonly death?: Partial<DeathSettings>;
  readonly [option: string]: unknown;
}
