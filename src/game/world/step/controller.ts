import type { Character } from '#simulation/characterEntity/character.ts';

/** Drives a character: a local player, a remote player or an AI. */
export interface Controller {
  readonly c?: Character | undefined;
  update(dt: number): void;
  /** Releases all held input. */
  clearInput?(): void;
}
