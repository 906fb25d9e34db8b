// How the world sees its game modes.
import type { Character } from '#simulation/characters/character.ts';
import type { FactionDefinition } from './factions.ts';
import type { Participant } from './participant.ts';

export type RoundResult = 'win' | 'lose' | 'draw' | 'over';

/** What the world asks of a mode from the beginning of a round to its end. */
export interface RoundHooks {
  /** Whether the hours pass, and the hour at which they begin to. */
  readonly dayNight: boolean;
  readonly startHour: number;
  factions(): Readonly<Record<string, FactionDefinition>>;
  /** Prepares the round, once everybody who is there has been admitted. */
  setup(): void;
  /** Somebody takes part from now on. */
  admit(participant: Participant): void;
  /** Gives somebody a body. */
  join(participant: Participant): void;
  leave(participant: Participant): void;
  /** Plain data for the screen of a viewer, or of somebody who only watches. */
  status(viewer: Participant | undefined): Readonly<Record<string, unknown>>;
  /** The only one whom a character of the game may fight now; null: nobody; undefined: any enemy it sees. */
  findTarget(character: Character): Character | null | undefined;
  command(participant: Participant, name: string, args: readonly unknown[]): unknown;
  dispose(): void;
}

/** What a round is started with. A mode may read more from it. */
export interface RoundOptions {
  /** The id of the mode, or another name that it goes by. */
  readonly mode?: string;
  readonly [option: string]: unknown;
}
