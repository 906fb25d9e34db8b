import type { Character } from '#simulation/characters/character.ts';

/** Drives a character: a player at this machine or another one, or a character's own head. */
export interface Controller {
  readonly c?: Character | undefined;
  update(dt: number): void;
  /** Forgets whatever is pressed. */
  clearInput?(): void;
}
